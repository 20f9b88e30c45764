import { createWorkletRuntime, scheduleOnRN, scheduleOnRuntime } from 'react-native-worklets';
import type { BackgroundAnswer, CreateBackgroundRuntime } from './backgroundRuntime.types';

/** The globals of the background runtime. Each slot holds a job, or the reason why the job did not load. */
type Slots = Record<string, ((text: string) => string) | string | undefined>;

// An uncaught error in a worklet ends the app, so each worklet has its own `try`.
function load(slot: string, program: string): void {
    'worklet';
    const slots = globalThis as unknown as Slots;
    try {
        slots[slot] = new globalThis.Function(program)();
    } catch (error) {
        slots[slot] = String(error);
    }
}

function work(slot: string, id: number, text: string, onAnswer: BackgroundAnswer): void {
    'worklet';
    try {
        const job = (globalThis as unknown as Slots)[slot];
        if (typeof job === 'function') scheduleOnRN(onAnswer, id, job(text));
        else scheduleOnRN(onAnswer, id, null, `The program did not load: ${job}`);
    } catch (error) {
        scheduleOnRN(onAnswer, id, null, String(error));
    }
}

export const createBackgroundRuntime: CreateBackgroundRuntime = ({ name, slot, program }, onAnswer) => {
    // An event loop would wake the thread for every frame.
    // @ts-expect-error The package reads and documents false here, but its type allows only true.
    const runtime = createWorkletRuntime({ name, enableEventLoop: false });
    scheduleOnRuntime(runtime, load, slot, program);
    return { post: (id, text) => scheduleOnRuntime(runtime, work, slot, id, text, onAnswer) };
};
