import { columnsOf } from '@/utils/strings/columnsOf';
import { markTurningSigns } from '@/utils/strings/markTurningSigns';
import { readFromLeft } from '@/utils/strings/readFromLeft';

/** The room for a command: how many lines, and how many letters in each. */
export interface CommandRoom {
    lines: number;
    columns: number;
}

/** How much of a line fits, at least one character. */
function fittingLength(line: string, columns: number): number {
    let [length, used] = [0, 0];
    for (const character of line) {
        used += columnsOf(character);
        if (used > columns && length > 0) break;
        length += character.length;
    }
    return length;
}

/** Breaks at a blank, and within a word only where that is longer than a line. */
function breakLine(line: string, columns: number): string[] {
    const broken: string[] = [];
    let rest = line;
    for (let length = fittingLength(rest, columns); length < rest.length; length = fittingLength(rest, columns)) {
        const blank = rest.lastIndexOf(' ', length);
        broken.push(rest.slice(0, blank > 0 ? blank : length));
        rest = rest.slice(blank > 0 ? blank + 1 : length);
    }
    return [...broken, rest];
}

/** A run of blanks counts as a single one: otherwise a long run could push the rest of the command out of sight. */
function linesOf(text: string, { lines, columns }: CommandRoom): { all: string[]; isWhole: boolean } {
    const start = text.slice(0, lines * columns * 4);
    const marked = markTurningSigns(start);
    const folded = marked.replace(/\s+/g, (gap) => (gap.includes('\n') ? '\n' : ' ')).trim();
    return {
        all: folded ? folded.split('\n').flatMap((line) => breakLine(line, columns)) : [],
        isWhole: start.length === text.length,
    };
}

/**
 * Breaks a command, and the notes on what else its call says, into the lines that there is room for. If they do not
 * fit, their ends are cut and one line stays free, to say so.
 */
export function cutCommand(command: string, notes: string, room: CommandRoom) {
    const [first, second] = [linesOf(command, room), linesOf(notes, room)];
    const isWhole = first.isWhole && second.isWhole && first.all.length + second.all.length <= room.lines;
    const left = Math.max(1, isWhole ? room.lines : room.lines - 1);
    const forNotes = isWhole ? second.all.length : Math.min(second.all.length, Math.floor(left / 2));
    const shown = first.all.slice(0, left - forNotes);
    return {
        command: readFromLeft(shown.join('\n')),
        notes: second.all.slice(0, left - shown.length).join('\n'),
        isWhole,
    };
}
