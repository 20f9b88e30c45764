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
    let isPaused = false;
    const subscription = player.addListener('playbackStatusUpdate', ({ playing, didJustFinish, error }) => {
        if (error) {
            if (isAsked) letOthersSound().catch(() => {});
            on.failure(error);
        } else if (didJustFinish) on.end();
        // What a call or another app has silenced begins anew after it, though it was paused meanwhile.
        else if (playing && isPaused) player.pause();
    });
    return {
        play: async () => {
            isAsked = true;
            isPaused = false;
            player.play();
        },
        pause: () => {
            isPaused = true;
            player.pause();
        },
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
