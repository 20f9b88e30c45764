import { createAudioPlayer as createNativePlayer, setIsAudioActiveAsync } from 'expo-audio';
import type { CreateAudioPlayer } from './audioPlayer.types';

/** The phone silences other apps before the first sound, and lets them go on only after a last one. */
async function letOthersSound(): Promise<void> {
    await setIsAudioActiveAsync(false);
    await setIsAudioActiveAsync(true);
}

export const createAudioPlayer: CreateAudioPlayer = (address, on) => {
    const player = createNativePlayer({ uri: address });
    let isAsked = false;
    const subscription = player.addListener('playbackStatusUpdate', ({ didJustFinish, error }) => {
        if (error) {
            if (isAsked) letOthersSound().catch(() => {});
            on.failure(error);
        } else if (didJustFinish) on.end();
    });
    return {
        play: async () => {
            isAsked = true;
            player.play();
        },
        pause: () => player.pause(),
        rewind: () => player.seekTo(0),
        release: () => {
            subscription.remove();
            // The phone does not hear of a stop once it has forgotten the player.
            player.pause();
            player.remove();
            player.release();
        },
    };
};
