import { MAX_SYNTAX_LINE, type SyntaxPlanEntry, syntaxKey, withinSyntaxLimits } from '@/diff/colouring/job';
import { shownLine } from '@/diff/document/shownLine';
import { watchFileHeaders } from '@/diff/hunks/hunkHeader';
import { characterBoundary } from '@/utils/strings/characterBoundary';
import type { Lines } from './linesOf';

export const LINE_HEIGHT = 20;
/**
 * How many lines are coloured as one text, so that a comment keeps its colour from block to block. A multiple of the
 * lines in a block.
 */
export const SECTION_LINES = 500;
const TAB_WIDTH = 4;

/** The offset at which a line shows, with two lines of margin above it. */
export const offsetOfLine = (line: number, rowHeight = LINE_HEIGHT): number => Math.max(0, (line - 3) * rowHeight);

/** Only the start of a minified line is drawn: no screen lays out megabytes side by side. */
export function drawnLine(line: string, longest = MAX_SYNTAX_LINE): string {
    const text = shownLine(line.slice(0, longest + 1).replace(/\r$/, ''), TAB_WIDTH);
    return text.length > longest ? `${text.slice(0, characterBoundary(text, longest - 1))}…` : text;
}

/** Longer than any paragraph, so that only a picture within a document is cut. */
export const LONGEST_PARAGRAPH = 10_000;

/** Returns the function that gives the colouring of a section, which is planned when it is first asked for. */
export function planSections(lines: Lines, language: string | null): (at: number) => SyntaxPlanEntry | null {
    const plans = new Map<number, SyntaxPlanEntry | null>();
    const planOf = (section: number): SyntaxPlanEntry | null => {
        if (!language) return null;
        const texts = lines.slice(section * SECTION_LINES, (section + 1) * SECTION_LINES);
        const input = { language, lines: texts.map((line) => ({ text: drawnLine(line), type: 'ctx' as const })) };
        return withinSyntaxLimits(input) ? { key: syntaxKey(input), input } : null;
    };
    return (section) => {
        if (!plans.has(section)) plans.set(section, planOf(section));
        return plans.get(section) ?? null;
    };
}

export type PatchLineKind = 'added' | 'removed' | 'hunk' | 'fileName' | 'context';

export function patchLineKinds(lines: readonly string[]): PatchLineKind[] {
    const isFileHeader = watchFileHeaders();
    return lines.map((line) => {
        if (isFileHeader(line)) return 'fileName';
        if (line.startsWith('@@')) return 'hunk';
        return line.startsWith('+') ? 'added' : line.startsWith('-') ? 'removed' : 'context';
    });
}
