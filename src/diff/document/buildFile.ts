/*
 * Turns one parsed file into the flat list of rows that a view draws. Notices come first, then for
 * each hunk a header row and its lines, and a last message when the file is binary or has no rows
 * at all. Each hunk is cleaned for display, then coloured and searched for changed words, and
 * mergeSpans joins both into the spans of a line. The index of a line within its hunk links all
 * these results, so no step may add or drop a line before the rows are pushed.
 */
import { markTurningSigns } from '@/utils/strings/markTurningSigns';
import type { DiffHunk, RawDiffFile } from '../hunks/hunk';
import type { DiffFile, DiffHunkRow, DiffSpan } from '../model';
import { detectLanguage } from '../syntax/detectLanguage';
import { highlightHunk } from '../syntax/highlightHunk';
import { plainRuns } from '../syntax/highlightLines';
import { computeEmphasis } from './emphasis';
import { findEndingChanges } from './lineEndings';
import { mergeSpans } from './mergeSpans';
import type { ResolvedDiffOptions } from './options';
import { shownLine } from './shownLine';

/** Turns hunks into rows. After `deadline`, a time of the wall clock, no more changed words are marked. */
export function buildFile(raw: RawDiffFile, options: ResolvedDiffOptions, deadline?: number): DiffFile {
    const { path, oldPath, kind, hunks } = raw;
    const notices = shownNotices(raw);
    const language = detectLanguage(path);
    const file: DiffFile = { path, kind, language, additions: 0, deletions: 0, rows: [], maxColumns: 0, maxLineNo: 0 };
    if (oldPath !== undefined && oldPath !== path) file.oldPath = oldPath;
    // Keys begin with "n" for notices and "h" for hunks, and lines have "hunk:line", so they stay
    // unique within the file.
    file.rows = notices.map((text, index) => ({
        kind: 'message',
        key: `n${index}`,
        code: 'notice',
        text: markTurningSigns(text),
    }));
    // Counted over all hunks together. A file above the limit gets neither colours nor marked
    // words, but still has all its rows.
    const isModest = hunks.reduce((sum, { lines }) => sum + lines.length, 0) <= options.maxHighlightLines;

    hunks.forEach((hunk, hunkIndex) => {
        file.rows.push(hunkRow(hunk, hunkIndex, hunks[hunkIndex - 1]));
        // Colours and changed words are worked out on the shown text, because their offsets must
        // fit the text of the row. A line that needs no change is passed on without a copy.
        const lines = hunk.lines.map((line) => {
            const text = shownLine(line.text, options.tabWidth);
            return text === line.text ? line : { ...line, text };
        });
        // Takes the lines as they were parsed, before the text is prepared for display.
        const endings = findEndingChanges(hunk.lines);
        const runs = isModest && options.syntax ? highlightHunk(lines, language) : undefined;
        const emphasis = isModest && options.intraline ? computeEmphasis(lines, deadline) : undefined;
        lines.forEach(({ type, text, oldNo, newNo }, index) => {
            // Counted before the return below, so lines that differ only in their ending still
            // count, although they get no row of their own.
            if (type === 'add') file.additions++;
            else if (type === 'del') file.deletions++;
            file.maxColumns = Math.max(file.maxColumns, text.length);
            file.maxLineNo = Math.max(file.maxLineNo, oldNo ?? 0, newNo ?? 0);
            const ending = endings.get(index);
            if (ending === 'first') file.rows.push({ kind: 'message', key: `${hunkIndex}:${index}`, code: 'endings' });
            // Such a line is shown once, as an unchanged one. The fields in "kept" come last in
            // the row and so replace its type and numbers.
            const kept = typeof ending === 'object' && { type: 'ctx' as const, ...ending.kept };
            if (ending && !kept) return;
            const ranges = kept ? undefined : emphasis?.get(index);
            // Without colours and marks one plain span does, and mergeSpans is spared. With marks
            // alone, the text counts as one plain run.
            const spans =
                runs || ranges
                    ? mergeSpans(text, runs?.[index] ?? plainRuns(text), ranges, type === 'add' ? 1 : 2)
                    : plainSpans(text);
            file.rows.push({ kind: 'line', key: `${hunkIndex}:${index}`, type, oldNo, newNo, text, spans, ...kept });
        });
    });

    // Notices are rows too, so a file that was only renamed is not "empty".
    const code = kind === 'binary' ? 'binary' : file.rows.length === 0 ? 'empty' : null;
    if (code) file.rows.push({ kind: 'message', key: code, code });
    return file;
}

/**
 * The notices that a file with hunks still shows, because its hunks do not tell them. A file without hunks shows all
 * its notices.
 */
const BESIDE_HUNKS = /^(?:rename from|old mode|new mode) /;

function shownNotices({ kind, hunks, notices = [] }: RawDiffFile): string[] {
    return kind === 'binary' || hunks.length > 0 ? notices.filter((line) => BESIDE_HUNKS.test(line)) : notices;
}

/**
 * An empty line has no spans at all, rather than one without text.
 */
const plainSpans = (text: string): DiffSpan[] => (text ? [{ t: text, k: 'plain', e: 0 }] : []);

function hunkRow(hunk: DiffHunk, index: number, previous: DiffHunk | undefined): DiffHunkRow {
    // The old lines between this hunk and the one before. After a hunk at 12 with one line, a hunk
    // at 99 hides 99 - 13 = 86; a first hunk at 10 hides 9. An added file starts at 0, which gives
    // -1, and so the field is left out.
    const hidden = hunk.oldStart - (previous ? previous.oldStart + previous.oldLines : 1);
    return {
        kind: 'hunk',
        key: `h${index}`,
        text: `@@ -${hunk.oldStart},${hunk.oldLines} +${hunk.newStart},${hunk.newLines} @@`,
        section: markTurningSigns(hunk.section.trim()),
        ...(hidden > 0 && { hidden }),
    };
}
