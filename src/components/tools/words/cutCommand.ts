import { characterBoundary } from '@/utils/strings/characterBoundary';
import { markTurningSigns } from '@/utils/strings/markTurningSigns';

/** How many lines of how many letters there is room for. */
export interface CommandRoom {
    lines: number;
    columns: number;
}

/**
 * A command from its beginning, with its line breaks. Nothing in it is left out before the end: blanks without number,
 * which would push the rest out of sight, count as one.
 */
export function cutCommand(command: string, { lines, columns }: CommandRoom): { text: string; isWhole: boolean } {
    const start = command.slice(0, lines * columns * 4);
    const folded = start.replace(/\s+/g, (gap) => (gap.includes('\n') ? '\n' : ' ')).trim();
    const kept: string[] = [];
    let left = lines;
    let isWhole = start.length === command.length;
    for (const line of markTurningSigns(folded).split('\n')) {
        if (left === 0) {
            isWhole = false;
            break;
        }
        const shown = line.length > left * columns ? line.slice(0, characterBoundary(line, left * columns)) : line;
        kept.push(shown);
        isWhole &&= shown === line;
        left -= Math.min(left, Math.max(1, Math.ceil(shown.length / columns)));
    }
    return { text: kept.join('\n'), isWhole };
}
