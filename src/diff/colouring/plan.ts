import type { EmphasisRange } from '../document/emphasis';
import { mergeSpans } from '../document/mergeSpans';
import type { DiffFile, DiffLineRow, DiffRow, DiffSpan } from '../model';
import { MAX_SYNTAX_LINES, type SyntaxOutcome, type SyntaxPlanEntry, syntaxKey, withinSyntaxLimits } from './job';

export type SyntaxOutcomes = ReadonlyMap<string, SyntaxOutcome>;

const isColoured = (pieces: readonly Pick<DiffSpan, 'k'>[]) => pieces.some(({ k }) => k !== 'plain');

/**
 * Makes a job for each hunk of which a row is shown. A job holds the whole hunk, so that showing more of its rows needs
 * no new job.
 */
export function planSyntax({ language, rows }: DiffFile, shownRows: readonly DiffRow[]): SyntaxPlanEntry[] {
    if (!language) return [];
    const shown = new Set(shownRows);
    return blocksOfLines(rows).flatMap((block) => {
        if (block.length > MAX_SYNTAX_LINES) return [];
        if (!block.some((row) => shown.has(row)) || block.some(({ spans }) => isColoured(spans))) return [];
        const input = { language, lines: block.map(({ text, type }) => ({ text, type })) };
        return withinSyntaxLimits(input) ? [{ key: syntaxKey(input), input, rows: block }] : [];
    });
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
