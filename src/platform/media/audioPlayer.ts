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

/**
 * When a call has ended or the app is back on the screen, the phone starts the players again that it had stopped, even
 * if the user has paused them meanwhile. So a native player exists only while its clip plays: a pause removes it.
 */
export const createAudioPlayer: CreateAudioPlayer = (address, on) => {
    let playing: ReturnType<typeof createNativePlayer> | null = null;
    let position = 0;
    const stop = () => {
        const player = playing;
        if (!player) return;
        position = player.currentTime;
        // Pause first: the phone gives the sound back to other apps only if it still knows the player that stops.
        player.pause();
        playing = null;
        player.remove();
        player.release();
    };
    return {
        play: async () => {
            stop();
            const player = createNativePlayer({ uri: address });
            playing = player;
            player.addListener('playbackStatusUpdate', ({ didJustFinish, error }) => {
                if (player !== playing) return;
                if (error) {
                    letOthersSound().catch(() => {});
                    on.failure(error);
                } else if (didJustFinish) on.end();
            });
            if (position > 0) await player.seekTo(position);
            if (player === playing) player.play();
        },
        pause: stop,
        rewind: async () => {
            stop();
            position = 0;
        },
        release: stop,
    };
};
