/*
 * Gathers index ranges around the changes first, and only then cuts out the lines and derives each
 * hunk's header from their numbers.
 */
import type { DiffHunk, DiffHunkLine } from './hunk';

/** Keeps the changes and `context` lines around each. Changes whose contexts touch share a hunk. */
export function foldHunks(lines: readonly DiffHunkLine[], context: number): DiffHunk[] {
    const runs: { start: number; end: number }[] = [];
    for (let at = 0; at < lines.length; at++) {
        if (lines[at]!.type === 'ctx') continue;
        const start = Math.max(0, at - context);
        while (at < lines.length && lines[at]!.type !== 'ctx') at++;
        const last = runs.at(-1);
        // With one line of context, a change ending before index 2 reaches up to 3. The next joins
        // it if it begins at 4, but not at 5.
        if (last && start <= last.end) last.end = at + context;
        else runs.push({ start, end: at + context });
    }
    return runs.map(({ start, end }) => hunkOf(lines.slice(start, end)));
}

function hunkOf(lines: DiffHunkLine[]): DiffHunk {
    const hunk = { oldStart: 0, oldLines: 0, newStart: 0, newLines: 0, section: '', lines };
    for (const { oldNo, newNo } of lines) {
        // A side without lines keeps start 0.
        if (oldNo && hunk.oldLines++ === 0) hunk.oldStart = oldNo;
        if (newNo && hunk.newLines++ === 0) hunk.newStart = newNo;
    }
    return hunk;
}
