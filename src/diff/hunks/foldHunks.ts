import type { DiffHunk, DiffHunkLine } from './hunk';

/** Keeps the changes and `context` lines around each. Changes whose contexts touch share a hunk. */
export function foldHunks(lines: readonly DiffHunkLine[], context: number): DiffHunk[] {
    const runs: { start: number; end: number }[] = [];
    lines.forEach(({ type }, index) => {
        if (type === 'ctx') return;
        const run = { start: Math.max(0, index - context), end: index + context + 1 };
        const last = runs.at(-1);
        if (last && run.start <= last.end) last.end = run.end;
        else runs.push(run);
    });
    return runs.map(({ start, end }) => hunkOf(lines.slice(start, end)));
}

function hunkOf(lines: DiffHunkLine[]): DiffHunk {
    const before = lines.filter(({ type }) => type !== 'add');
    const after = lines.filter(({ type }) => type !== 'del');
    return {
        oldStart: before[0]?.oldNo ?? 0,
        oldLines: before.length,
        newStart: after[0]?.newNo ?? 0,
        newLines: after.length,
        section: '',
        lines,
    };
}
