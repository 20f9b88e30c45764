import { readFileSync } from 'node:fs';
import { setTimeout as wait } from 'node:timers/promises';
import { createContext, runInContext, Script } from 'node:vm';
import sodium from 'libsodium-wrappers';
import appConfig from '../../app.config';
import { findProgram } from './buildProgram';
import { type NativeSide, type PhoneState, playNativeSide } from './nativeSide';
import { FRAME_MS } from './scrollView';

export interface Phone extends NativeSide {
    /** Resolves when nothing has been drawn for a moment, or after a while if the drawing never ends. */
    rest(): Promise<void>;
    /** Errors that would have ended the app. */
    crashes: unknown[];
    /** What is wrong with what the phone shows, a line each. */
    faults(): string[];
    close(): void;
}

let program: Script | undefined;

/** Starts the phone's program with nothing around it but what its engine and its native side offer. */
export async function startPhone(
    state: Pick<PhoneState, 'secrets' | 'link' | 'relayUrl' | 'windowTop' | 'expoModules'> = {},
): Promise<Phone> {
    await sodium.ready;
    program ??= new Script(readFileSync(findProgram(), 'utf8'), { filename: 'phone.js' });
    const context = createContext({});
    const host = runInContext(`${FORGET}; globalThis`, context) as Record<string, unknown>;
    // The gallery shows every part of the kit.
    host.ombrixDeveloperScreens = true;
    const crashes: unknown[] = [];
    const manifest = JSON.stringify(appConfig);
    const nativeSide = playNativeSide(host, { ...state, manifest, onCrash: (error) => crashes.push(error) });
    const timers = playTimers(host, (error) => crashes.push(error));
    program.runInContext(context);
    nativeSide.startApp();
    const rest = async () => {
        const end = Date.now() + 3_000;
        for (let last = -1; last !== nativeSide.drawings() && Date.now() < end; await wait(50)) {
            last = nativeSide.drawings();
        }
    };
    const faults = () => [
        ...crashes.map((error) => `crash: ${(error as Error)?.stack ?? error}`),
        ...nativeSide.strayTexts().map((text) => `outside a text view: ${text}`),
        ...nativeSide.given('source').flatMap((source) => drawingIn(source) ?? []),
        ...nativeSide.unheard().map((text) => `to a screen reader ${text}`),
        ...nativeSide.texts().flatMap((text) => (text.includes('\t') ? `a tab narrower than a letter: ${text}` : [])),
        // This text stands in for a screen that throws.
        ...nativeSide.texts().slice(nativeSide.texts().indexOf('Something went wrong') >>> 0),
    ];
    const close = () => {
        timers.close();
        nativeSide.disconnect();
    };
    return { ...nativeSide, rest, crashes, faults, close };
}

/** How a drawing's address goes on, whatever its type. The phone recognises a drawing under every type of picture. */
const DRAWING = /^data:[^,]*(?:;base64,(?:P[A-P]|H4sI)|,(?:<|%3C))/;

function drawingIn(source: unknown): string | null {
    const { uri = '' } = source as { uri?: string };
    return DRAWING.test(uri) ? `a drawing in place of a picture: ${uri.slice(0, 60)}` : null;
}

/** Removes what the tests' engine has and the phone's lacks, or what nobody has tried there. */
const FORGET = `
    for (const name of ['WebAssembly', 'SharedArrayBuffer', 'Atomics', 'Iterator']) delete globalThis[name];
    for (const name of ['DisplayNames', 'ListFormat', 'Locale', 'PluralRules', 'RelativeTimeFormat', 'Segmenter']) {
        delete Intl[name];
    }
    for (const name of ['union', 'intersection', 'difference', 'isSubsetOf', 'isSupersetOf']) delete Set.prototype[name];
    for (const [owner, name] of [[Object, 'groupBy'], [Map, 'groupBy'], [Array, 'fromAsync'], [Promise, 'withResolvers']]) {
        delete owner[name];
    }
    delete Array.prototype.toSorted;
    delete globalThis.FinalizationRegistry;
    globalThis.global = globalThis;
`;

function playTimers(host: Record<string, unknown>, onError: (error: unknown) => void): { close(): void } {
    const running = new Map<number, NodeJS.Timeout>();
    let count = 0;
    let isClosed = false;
    const start =
        (repeats: boolean) =>
        (run: (...values: unknown[]) => void, delay?: number, ...values: unknown[]) => {
            const id = ++count;
            const tick = () => {
                if (!repeats) running.delete(id);
                try {
                    run(...values);
                } catch (error) {
                    onError(error);
                }
            };
            if (!isClosed) running.set(id, repeats ? setInterval(tick, delay) : setTimeout(tick, delay));
            return id;
        };
    const stop = (id: number) => {
        clearTimeout(running.get(id));
        running.delete(id);
    };
    const setTimer = start(false);
    Object.assign(host, {
        setTimeout: setTimer,
        setInterval: start(true),
        clearTimeout: stop,
        clearInterval: stop,
        requestAnimationFrame: (draw: (time: number) => void) => setTimer(() => draw(performance.now()), FRAME_MS),
        cancelAnimationFrame: stop,
    });
    return {
        close: () => {
            isClosed = true;
            for (const id of [...running.keys()]) stop(id);
        },
    };
}
