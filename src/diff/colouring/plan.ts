import type { EmphasisRange } from '../document/emphasis';
import { mergeSpans } from '../document/mergeSpans';
import type { DiffFile, DiffLineRow, DiffRow, DiffSpan } from '../model';
import { MAX_SYNTAX_CHARACTERS, MAX_SYNTAX_LINE, type SyntaxOutcome, type SyntaxPlanEntry, syntaxKey } from './job';

export type SyntaxOutcomes = ReadonlyMap<string, SyntaxOutcome>;

const isColoured = (pieces: readonly Pick<DiffSpan, 'k'>[]) => pieces.some(({ k }) => k !== 'plain');

/** So many lines of dense code stay within the limits of a job. */
const LINES_OF_JOB = 1000;

/**
 * Makes a job for each hunk of which a row is shown. A job holds the whole hunk, so that showing more of its rows needs
 * no new job. Only a very long hunk, such as a whole file, has several. Changed lines come first, since a slow phone may
 * not get to the others in time.
 */
export function planSyntax({ language, rows }: DiffFile, shownRows: readonly DiffRow[]): SyntaxPlanEntry[] {
    if (!language) return [];
    const shown = new Set(shownRows);
    const pieces = blocksOfLines(rows)
        .flatMap(piecesOf)
        .filter((piece) => piece.some((row) => shown.has(row)) && !piece.some(({ spans }) => isColoured(spans)));
    return pieces
        .sort((first, second) => Number(isUnchanged(first)) - Number(isUnchanged(second)))
        .map((piece) => {
            const input = { language, lines: piece.map(({ text, type }) => ({ text, type })) };
            return { key: syntaxKey(input), input, rows: piece };
        });
}

const isUnchanged = (lines: readonly DiffLineRow[]) => lines.every(({ type }) => type === 'ctx');

/** Cuts a hunk where a job would get too long, and leaves out the lines that are too long themselves. */
function piecesOf(block: DiffLineRow[]): DiffLineRow[][] {
    const pieces: DiffLineRow[][] = [];
    let start = 0;
    let letters = 0;
    block.forEach(({ text }, at) => {
        letters += text.length + 1;
        const isTooLong = text.length > MAX_SYNTAX_LINE;
        if (!isTooLong && at - start < LINES_OF_JOB && letters <= MAX_SYNTAX_CHARACTERS) return;
        pieces.push(block.slice(start, at));
        start = isTooLong ? at + 1 : at;
        letters = isTooLong ? 0 : text.length + 1;
    });
    return [...pieces, block.slice(start)];
}

function blocksOfLines(rows: readonly DiffRow[]): DiffLineRow[][] {
    const blocks: DiffLineRow[][] = [];
    let start = 0;
    for (let end = 0; end <= rows.length; end++) {
        if (rows[end]?.kind === 'line') continue;
        blocks.push(rows.slice(start, end) as DiffLineRow[]);
        start = end + 1;
    }
    return blocks;
}

/** Returns the rows, with coloured copies of those that have colours. If none has, it returns the same list. */
export function applySyntax(
    rows: readonly DiffRow[],
    plan: readonly SyntaxPlanEntry[],
    outcomes: SyntaxOutcomes,
): readonly DiffRow[] {
    const shown = new Set(rows);
    const copies = new Map<DiffRow, DiffRow>();
    for (const entry of plan) {
        const outcome = outcomes.get(entry.key);
        if (outcome?.status !== 'highlighted') continue;
        entry.rows?.forEach((row, index) => {
            const runs = outcome.result?.runs[index];
            if (!shown.has(row) || !runs || !isColoured(runs)) return;
            const spans = mergeSpans(row.text, runs, emphasisOf(row.spans), row.type === 'add' ? 1 : 2);
            copies.set(row, { ...row, spans });
        });
    }
    return copies.size === 0 ? rows : rows.map((row) => copies.get(row) ?? row);
}

function emphasisOf(spans: readonly DiffSpan[]): EmphasisRange[] {
    const ranges: EmphasisRange[] = [];
    let at = 0;
    for (const { t, e } of spans) {
        if (e !== 0) ranges.push([at, at + t.length]);
        at += t.length;
    }
    return ranges;
}
