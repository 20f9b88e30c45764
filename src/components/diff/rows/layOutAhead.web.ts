import type { View } from 'react-native';

/** Waits until the browser has drawn what is on the screen. */
const START_MS = 300;
const TURN_MS = 12;

const waiting = new Set<Element>();
let isRunning = false;

function layOutNext(): void {
    const end = performance.now() + TURN_MS;
    for (const block of waiting) {
        if (performance.now() > end) break;
        waiting.delete(block);
        // To answer where a row is, the browser must lay out its block, and it keeps the result.
        block.firstElementChild?.getBoundingClientRect();
    }
    isRunning = waiting.size > 0;
    if (isRunning) setTimeout(layOutNext, 0);
}

/**
 * A browser lays out a skipped block only in the frame that scrolls the block into sight, and then that frame is late.
 * This function has it laid out before, a few blocks at a time. Returns a function that takes the block off the list.
 */
export function layOutAhead(view: View | null): (() => void) | undefined {
    if (!view) return undefined;
    const block = view as unknown as Element;
    waiting.add(block);
    if (!isRunning) setTimeout(layOutNext, START_MS);
    isRunning = true;
    return () => void waiting.delete(block);
}
