import { type Clock, systemClock } from '@/utils/async/time';

const TYPING_PAUSE_MS = 300;
const FIRST_RETRY_MS = 1_000;
const LONGEST_RETRY_MS = 30_000;

export interface SearchState<Result> {
    results: readonly Result[];
    isSearching: boolean;
}

/**
 * Searches for the typed text, one request at a time. The last results stay on the screen until there are newer ones.
 */
export function createSearch<Result>(
    find: (query: string) => Promise<Result[]>,
    onChange: (state: SearchState<Result>) => void,
    clock: Clock = systemClock,
) {
    const found = new Map<string, Result[]>();
    let query = '';
    let results: readonly Result[] = [];
    let isRunning = false;
    let timer: unknown;

    const stopWaiting = () => {
        clock.clearTimeout(timer);
        timer = undefined;
    };
    const runAfter = (milliseconds: number, retryMs = FIRST_RETRY_MS) => {
        timer = clock.setTimeout(() => void run(retryMs), milliseconds);
    };

    /** Shows the results for the text in the field. Returns whether they are known. */
    function show(): boolean {
        const known = query.trim() === '' ? [] : found.get(query);
        if (known) stopWaiting();
        results = known ?? results;
        onChange({ results, isSearching: !known });
        return known !== undefined;
    }

    async function run(retryMs: number): Promise<void> {
        timer = undefined;
        if (isRunning) return;
        const asked = query;
        isRunning = true;
        await find(asked).then(
            (list) => found.set(asked, list),
            () => {},
        );
        isRunning = false;
        if (show() || timer !== undefined) return;
        if (asked === query) runAfter(retryMs, Math.min(retryMs * 2, LONGEST_RETRY_MS));
        else void run(FIRST_RETRY_MS);
    }

    return {
        setQuery(text: string): void {
            stopWaiting();
            query = text;
            if (!show()) runAfter(TYPING_PAUSE_MS);
        },
        /** Sends no more requests until the next text. */
        stop(): void {
            stopWaiting();
            query = '';
        },
    };
}
