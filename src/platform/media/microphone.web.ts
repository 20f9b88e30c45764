/*
 * Records in a browser, or pretends to once a test has set `played`. An `Input` hides which of the
 * two it is: `prepare` opens it, `record` starts it, and `stop` finishes it and writes its bytes
 * to a numbered file in the cache. Questions about the permission are answered from `played`, too,
 * before the browser is asked.
 */
import { files } from '../storage/files';
import { addTestHook } from '../testHooks';
import type { Microphone, Recorder } from './microphone.types';

/** A microphone that a test plays in place of the computer's. */
interface Played {
    /** "asking" keeps the system's question open until the test plays another answer. */
    permission: 'granted' | 'refused' | 'asking';
    level?: number;
    fails?: boolean;
}

interface Input {
    start(): void;
    finish(): Promise<Uint8Array<ArrayBuffer>>;
    level(): number | undefined;
}

let played: Played | undefined;
/**
 * Permission requests that wait while the played answer is "asking". Each is the `resolve` of one
 * promise.
 */
const waiting: (() => void)[] = [];
let openInputs = 0;
let recordings = 0;

function playedInput(): Input {
    if (played?.fails) throw new Error('The microphone is in use');
    return { start: () => {}, finish: async () => new Uint8Array(1_200).fill(7), level: () => played?.level };
}

async function realInput(): Promise<Input> {
    const stream = await navigator.mediaDevices.getUserMedia({ audio: true });
    // Takes the first type that the browser can record. If it knows neither, `mimeType` is
    // undefined and the browser chooses the format.
    const mimeType = ['audio/mp4;codecs=mp4a.40.2', 'audio/mp4'].find((type) => MediaRecorder.isTypeSupported(type));
    const recorder = new MediaRecorder(stream, { mimeType });
    const context = new AudioContext();
    const analyser = context.createAnalyser();
    context.createMediaStreamSource(stream).connect(analyser);
    const wave = new Float32Array(analyser.fftSize);
    return {
        start: () => recorder.start(),
        finish: async () => {
            const recorded = await new Promise<Blob>((resolve) => {
                // A recorder that was never started has no data to send, and waiting for some
                // would never end. Its recording is empty.
                if (recorder.state === 'inactive') return resolve(new Blob());
                recorder.ondataavailable = ({ data }) => resolve(data);
                recorder.stop();
            });
            // Stopping the recorder does not close the microphone: the stream's tracks hold it
            // open until they are stopped.
            for (const track of stream.getTracks()) track.stop();
            void context.close();
            return new Uint8Array(await recorded.arrayBuffer());
        },
        level: () => {
            analyser.getFloatTimeDomainData(wave);
            // The loudest sample of the wave in decibels: a peak of 1 gives 0, a peak of 0.1 gives
            // -20, and complete silence gives -Infinity.
            return 20 * Math.log10(wave.reduce((peak, sample) => Math.max(peak, Math.abs(sample)), 0));
        },
    };
}

function createRecorder(): Recorder {
    let input: Input | null = null;
    return {
        prepare: async () => {
            if (input) throw new Error('The recorder has already been prepared');
            input = played ? playedInput() : await realInput();
            openInputs++;
        },
        record: () => input?.start(),
        stop: async () => {
            const stopped = input;
            if (!stopped) return null;
            // Cleared before the first `await`, so that a second `stop` meanwhile returns null
            // instead of finishing the same input twice.
            input = null;
            openInputs--;
            const address = `${files.cacheDirectory}recording-${++recordings}.m4a`;
            await files.write(address, await stopped.finish());
            return address;
        },
        level: () => input?.level(),
    };
}

export const microphone: Microphone = {
    permission: async () => {
        if (played) return { granted: played.permission === 'granted', canAskAgain: true };
        const { state } = await navigator.permissions.query({ name: 'microphone' });
        return { granted: state === 'granted', canAskAgain: state !== 'denied' };
    },
    requestPermission: async () => {
        // A loop, because the next played answer may be "asking" again: then the request goes back
        // to waiting.
        while (played?.permission === 'asking') await new Promise<void>((resolve) => waiting.push(resolve));
        if (played) return microphone.permission();
        // A browser asks for the permission only when the microphone is opened, so it is opened for a moment.
        const stream = await navigator.mediaDevices?.getUserMedia({ audio: true }).catch(() => null);
        for (const track of stream?.getTracks() ?? []) track.stop();
        return { granted: !!stream };
    },
    createRecorder,
};

addTestHook('playMicrophone', (next: Played) => {
    played = next;
    // `splice(0)` empties the list as it hands the requests over, so none is resumed twice.
    for (const resume of waiting.splice(0)) resume();
});
addTestHook('isMicrophoneOpen', () => openInputs > 0);
