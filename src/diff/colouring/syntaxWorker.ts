/*
 * Turns the message exchange with a background runtime into one promise for each job. A job gets a
 * number, its resolver waits in a map under that number, and the input goes out as JSON; the
 * answer brings the number back and settles the promise. The text is parsed and checked after
 * that, in readResult. A runtime that cannot start or take a message rejects with
 * SyntaxWorkerUnavailableError, while a failed or unreadable answer rejects with a plain Error, so
 * callers can tell the two apart.
 */
import { log } from '@/log';
import { createBackgroundRuntime } from '@/platform/app/backgroundRuntime';
import type { BackgroundAnswer, BackgroundRuntime } from '@/platform/app/backgroundRuntime.types';
import { errorMessage } from '@/utils/errors/errorMessage';
import type { SyntaxInput, SyntaxResult } from './job';

export interface SyntaxWorker {
    run(input: SyntaxInput): Promise<SyntaxResult>;
}

/** The runtime takes no jobs at all, as opposed to one job that failed. */
export class SyntaxWorkerUnavailableError extends Error {
    override readonly name = 'SyntaxWorkerUnavailableError';
}

/**
 * Shorter parses are not logged, so that small answers do not fill the console.
 */
const WORTH_TELLING_MS = 2;

function startRuntime(onAnswer: BackgroundAnswer): BackgroundRuntime {
    // The bundler provides this module. It is large, and only needed once there is something to colour.
    const program: string = require('ombrix-syntax-program').program;
    return createBackgroundRuntime({ name: 'jorvi-diff-syntax', slot: '__jorviDiffSyntax', program }, onAnswer);
}

/** Hands jobs to a background runtime, which starts with the first of them. */
export function createSyntaxWorker(start = startRuntime): SyntaxWorker {
    const waiting = new Map<number, (text: string | null) => void>();
    let runtime: BackgroundRuntime | undefined;
    let lastId = 0;

    const onAnswer: BackgroundAnswer = (id, text, reason) => {
        // Logged, because all that a person sees of such a failure is code without colours.
        if (text === null) log.log(`Diff syntax worker failed: ${reason}`);
        // An answer whose number is not in the map is ignored.
        waiting.get(id)?.(text);
        waiting.delete(id);
    };

    function post(id: number, input: SyntaxInput): void {
        // The variable is set only when start returns. If start throws, the next job tries again.
        if (!runtime) {
            const since = performance.now();
            runtime = start(onAnswer);
            console.log(`[perf] diff syntax runtime startup=${(performance.now() - since).toFixed(1)}ms`);
        }
        runtime.post(id, JSON.stringify(input));
    }

    return {
        run: (input) =>
            new Promise<string | null>((resolve, reject) => {
                const id = ++lastId;
                // Registered before the message goes out, so that an answer finds its resolver
                // however early it comes.
                waiting.set(id, resolve);
                try {
                    post(id, input);
                } catch (error) {
                    // No answer will come for a message that was not sent, so its entry must go or
                    // it would stay in the map.
                    waiting.delete(id);
                    const reason = errorMessage(error, 'Diff syntax runtime unavailable');
                    log.log(`Diff syntax worker unavailable: ${reason}`);
                    reject(new SyntaxWorkerUnavailableError(reason));
                }
            }).then(readResult),
    };
}

function readResult(text: string | null): SyntaxResult {
    // Runs inside the promise chain, so what is thrown here rejects the promise of this one job
    // and leaves the runtime in use for the next.
    if (text === null) throw new Error('Diff syntax worker failed');
    const since = performance.now();
    const result = parseResult(text);
    const took = performance.now() - since;
    // A string counts two bytes for each UTF-16 unit.
    if (took > WORTH_TELLING_MS)
        console.log(`[perf] diff syntax receive=${took.toFixed(1)}ms bytes=${text.length * 2}`);
    if (result) return result;
    const reason = 'Diff syntax worker returned invalid JSON';
    log.log(reason);
    throw new Error(reason);
}

function parseResult(text: string): SyntaxResult | null {
    try {
        const result: SyntaxResult = JSON.parse(text);
        // Text that parses but has no list of runs ends as null too: a missing "runs" throws here
        // and is caught below. What the lists contain is not checked.
        return result.runs.every(Array.isArray) ? result : null;
    } catch {
        return null;
    }
}
