/** The timers and the time of day, so that a test or a simulation can bring its own. */
export interface Clock {
    now(): number;
    setTimeout(callback: () => void, milliseconds: number): unknown;
    clearTimeout(timer: unknown): void;
}

export const systemClock: Clock = {
    now: () => Date.now(),
    setTimeout: (callback, milliseconds) => setTimeout(callback, milliseconds),
    clearTimeout: (timer) => clearTimeout(timer as ReturnType<typeof setTimeout>),
};

export function delay(milliseconds: number, clock: Clock = systemClock): Promise<void> {
    return new Promise((resolve) => {
        clock.setTimeout(resolve, milliseconds);
    });
}

export const PATIENCE_MS = 4_000;

/** Waits for the process to end, but only for as long as a person would. The process goes on, and may also fail. */
export async function whilePatient(process: Promise<unknown>): Promise<void> {
    await Promise.race([process.catch(() => {}), delay(PATIENCE_MS)]);
}

const FIRST_WAIT_MS = 1_000;
const LONGEST_WAIT_MS = 30_000;
/**
 * Each wait is shortened by up to this share, at random, so that the clients of a restarted relay do not all return at
 * once.
 */
const SPREAD = 0.2;
const ONE_SHOT_ATTEMPTS = 5;

interface BackoffOptions {
    /** Tries until it succeeds, whatever the failure. By default a lasting failure reaches the caller. */
    persistent?: boolean;
    /** Ends the trying: a running attempt finishes, and its failure is passed on. */
    signal?: AbortSignal;
    /** Asked after each failure, and again after the wait: false ends the trying too. */
    isWanted?: () => boolean;
    /** How often a call that is not persistent is tried. */
    attempts?: number;
    clock?: Clock;
}

/**
 * Runs the operation until it succeeds, with growing waits in between. A one-shot call passes the last error on
 * after a refusal that trying again cannot heal, or after five attempts.
 */
export async function backoff<T>(operation: () => Promise<T>, options: BackoffOptions = {}): Promise<T> {
    const { persistent = false, attempts = ONE_SHOT_ATTEMPTS, signal, clock = systemClock } = options;
    const isOver = () => signal?.aborted || options.isWanted?.() === false;
    let wait = FIRST_WAIT_MS;
    let lastFailure = '';
    for (let attempt = 1; ; attempt++) {
        try {
            return await operation();
        } catch (error) {
            if (isOver()) throw error;
            if (!persistent && (attempt >= attempts || isLasting(error))) throw error;
            const failure = String(error);
            if (failure !== lastFailure) console.debug(`Trying again after a failure: ${failure}`);
            lastFailure = failure;

            const wokenEarly = await pause(wait * (1 - SPREAD * Math.random()), signal, clock);
            if (isOver()) throw error;
            wait = wokenEarly ? FIRST_WAIT_MS : Math.min(wait * 2, LONGEST_WAIT_MS);
        }
    }
}

const sleepers = new Set<() => void>();

/** Call this when the server can be reached again: whatever waits to try again does so now. */
export function retryNow(): void {
    for (const wake of [...sleepers]) wake();
}

/** A refusal that trying again cannot heal. */
export function isLasting(error: unknown): boolean {
    const status = (error as { status?: unknown } | null | undefined)?.status;
    return typeof status === 'number' && status >= 400 && status < 500 && status !== 408 && status !== 429;
}

/** Resolves to true if something ended the wait early. */
function pause(milliseconds: number, signal: AbortSignal | undefined, clock: Clock): Promise<boolean> {
    return new Promise((resolve) => {
        const end = (early: boolean) => {
            clock.clearTimeout(timer);
            sleepers.delete(wake);
            signal?.removeEventListener('abort', wake);
            resolve(early);
        };
        const wake = () => end(true);
        const timer = clock.setTimeout(() => end(false), milliseconds);
        sleepers.add(wake);
        signal?.addEventListener('abort', wake);
    });
}
