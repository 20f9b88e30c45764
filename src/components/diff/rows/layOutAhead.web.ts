import type { View } from 'react-native';

/** What is on the screen comes first. */
const START_MS = 300;
const TURN_MS = 12;

const waiting = new Set<Element>();
let isRunning = false;

function layOutNext(): void {
    const end = performance.now() + TURN_MS;
    for (const block of waiting) {
        if (performance.now() > end) break;
        waiting.delete(block);
        // Asked for the place of a row, the browser lays out its block, and keeps that.
        block.firstElementChild?.getBoundingClientRect();
    }
    isRunning = waiting.size > 0;
    if (isRunning) setTimeout(layOutNext, 0);
}

/**
 * A browser lays out a skipped block only in the frame that scrolls it in, which then comes late. This has it done
 * before, a few blocks in a turn. The answer takes the block off the list.
 */
export function layOutAhead(view: View | null): (() => void) | undefined {
    if (!view) return undefined;
    const block = view as unknown as Element;
    waiting.add(block);
    if (!isRunning) setTimeout(layOutNext, START_MS);
    isRunning = true;
    return () => void waiting.delete(block);
}
