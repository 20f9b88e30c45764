import { createAudioPlayer as createNativePlayer } from 'expo-audio';
import type { CreateAudioPlayer } from './audioPlayer.types';

export const createAudioPlayer: CreateAudioPlayer = (address, on) => {
    const player = createNativePlayer({ uri: address });
    const subscription = player.addListener('playbackStatusUpdate', ({ didJustFinish, error }) => {
        if (error) on.failure(error);
        else if (didJustFinish) on.end();
    });
    return {
        play: async () => player.play(),
        pause: () => player.pause(),
        rewind: () => player.seekTo(0),
        release: () => {
            subscription.remove();
            player.remove();
            player.release();
        },
    };
};
