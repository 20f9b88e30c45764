/*
 * Plays one local file through an `Audio` element. The file is read as soon as the player is made,
 * and `play` waits for that. `isWanted` holds the latest wish, which may change during the wait.
 */
import { files } from '../storage/files';
import { addTestHook } from '../testHooks';
import type { CreateAudioPlayer } from './audioPlayer.types';

let plays = 0;

export const createAudioPlayer: CreateAudioPlayer = (address, on) => {
    const audio = new Audio();
    audio.onended = on.end;
    let isWanted = false;
    const loaded = files.read(address).then((bytes) => {
        audio.src = URL.createObjectURL(new Blob([bytes], { type: 'audio/ogg' }));
    });
    loaded.catch(() => on.failure('The clip is gone'));
    const pause = () => {
        isWanted = false;
        audio.pause();
    };
    return {
        play: async () => {
            isWanted = true;
            await loaded;
            // A `pause` or `release` during the read has cleared the wish: this play then ends
            // without a sound and is not counted.
            if (!isWanted) return;
            plays++;
            // A pause while the clip starts makes `play` reject, but is no failure.
            await audio.play().catch((error) => (isWanted ? Promise.reject(error) : undefined));
        },
        pause,
        rewind: async () => {
            audio.currentTime = 0;
        },
        release: () => {
            pause();
            URL.revokeObjectURL(audio.src);
        },
    };
};

addTestHook('countPlays', () => plays);
