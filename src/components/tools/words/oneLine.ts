import { markTurningSigns } from '@/utils/strings/markTurningSigns';

const MOST_UNITS = 400;

/** What a single line can show of a text. Laying out a megabyte only to cut it would stall the list. */
export function oneLine(text: string): string {
    const half = MOST_UNITS / 2;
    const kept = text.length > MOST_UNITS ? `${text.slice(0, half)}…${text.slice(-half)}` : text;
    // The phone ends a single line at the first line break, and a long run of blanks would push the rest out of sight.
    return markTurningSigns(kept).replace(/\s+/g, (gap) => (gap.includes('\n') ? ' ↵ ' : ' '));
}
