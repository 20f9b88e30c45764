/*
 * Runs a job in a web worker whose script is assembled as text around the job's program. Each
 * posted text travels with its id, and the id comes back with the answer, or with null and the
 * error. Ids stay in a set until then, so that a worker that fails to load can still have them
 * answered.
 */
import { addTestHook } from '../testHooks';
import type { BackgroundAnswer, CreateBackgroundRuntime } from './backgroundRuntime.types';

let delayMs = 0;
addTestHook('delayBackgroundAnswers', (ms: number) => {
    delayMs = ms;
});

const workerText = (slot: string, program: string) => `
self.${slot} = (function () {${program}})();
onmessage = ({ data: [id, text] }) => {
    try {
        postMessage([id, self.${slot}(text)]);
    } catch (error) {
        postMessage([id, null, String(error)]);
    }
};`;

export const createBackgroundRuntime: CreateBackgroundRuntime = ({ name, slot, program }, onAnswer) => {
    const address = URL.createObjectURL(new Blob([workerText(slot, program)], { type: 'text/javascript' }));
    const worker = new Worker(address, { name });
    const unanswered = new Set<number>();
    let failure: string | undefined;

    worker.onmessage = ({ data }: MessageEvent<Parameters<BackgroundAnswer>>) => {
        unanswered.delete(data[0]);
        if (delayMs > 0) setTimeout(() => onAnswer(...data), delayMs);
        else onAnswer(...data);
    };
    // The worker did not start, and would never answer.
    worker.onerror = (event) => {
        event.preventDefault();
        failure = `The program did not load: ${event.message}`;
        // Texts posted before the failure get their answer here; later ones meet the throw in
        // `post`.
        for (const id of unanswered) onAnswer(id, null, failure);
        unanswered.clear();
    };
    return {
        post: (id, text) => {
            if (failure) throw new Error(failure);
            unanswered.add(id);
            worker.postMessage([id, text]);
        },
    };
};
