import { createAudioPlayer as createNativePlayer, setIsAudioActiveAsync } from 'expo-audio';
import type { CreateAudioPlayer } from './audioPlayer.types';

/**
 * The phone silences other apps before a clip begins, and lets them go on when it stops. A clip that cannot be played
 * never stops, so this gives the sound back.
 */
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
        // After a call or another app's sound the phone lets the clip go on by itself, even if it was paused meanwhile.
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
            // Pause first: the phone gives the sound back to other apps only if it still knows the player that stops.
            player.pause();
            player.remove();
            player.release();
        },
    };
};
