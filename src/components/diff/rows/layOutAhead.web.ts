import type { View } from 'react-native';

/** What is on the screen comes first. */
const START_MS = 500;

const waiting = new Set<Element>();
let isRunning = false;

function layOutNext(): void {
    const [block] = waiting;
    isRunning = block !== undefined;
    if (!block) return;
    setTimeout(layOutNext, 0);
    waiting.delete(block);
    // Asked for the place of a row, the browser lays out its block, and keeps that.
    block.firstElementChild?.getBoundingClientRect();
}

/**
 * A browser lays out a skipped block only in the frame that scrolls it in, which then comes late. This has it done
 * before, one block in a turn. The answer takes the block off the list.
 */
export function layOutAhead(view: View | null): (() => void) | undefined {
    if (!view) return undefined;
    const block = view as unknown as Element;
    waiting.add(block);
    if (!isRunning) setTimeout(layOutNext, START_MS);
    isRunning = true;
    return () => void waiting.delete(block);
}
