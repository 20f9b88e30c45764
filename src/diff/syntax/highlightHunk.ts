import type { DiffHunkLine, DiffLineType } from '../hunks/hunk';
import { highlightLines, plainRuns, type SyntaxRun } from './highlightLines';

/**
 * The runs of each line of a hunk. Each side is read as one text, so that comments and strings over several lines are
 * seen whole. An unchanged line gets its colours from the new side.
 */
export function highlightHunk(
    lines: readonly Pick<DiffHunkLine, 'text' | 'type'>[],
    language: string | null,
): SyntaxRun[][] {
    const sideWithout = (other: DiffLineType) => {
        const texts = lines.filter(({ type }) => type !== other).map(({ text }) => text);
        return highlightLines(texts.join('\n'), language);
    };
    const before = lines.some(({ type }) => type === 'del') ? sideWithout('add') : [];
    const after = sideWithout('del');
    let oldAt = 0;
    let newAt = 0;
    return lines.map(({ type, text }) => {
        const runs = type === 'del' ? before[oldAt] : after[newAt];
        if (type !== 'add') oldAt++;
        if (type !== 'del') newAt++;
        return runs ?? plainRuns(text);
    });
}
