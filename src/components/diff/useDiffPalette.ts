/*
 * Regroups the theme's flat diff colours by role and then by kind of line, so that a row can look
 * up its colours with `add`, `del` or `ctx`.
 */
import { type UnistylesThemes, useUnistyles } from 'react-native-unistyles';
import { memoizeLast } from '@/utils/values/memoizeLast';

type Colors = UnistylesThemes[keyof UnistylesThemes]['colors'];

/**
 * A context line's marker shares the colour of the line numbers. `wordBg` has no `ctx` entry, so
 * code that draws context lines must not index it by their kind.
 */
const paletteOf = memoizeLast(({ diff, surface, divider, text, textSecondary }: Colors) => ({
    surface,
    rowBg: { add: diff.rowAddedBg, del: diff.rowRemovedBg, ctx: diff.rowContextBg },
    gutterBg: { add: diff.gutterAddedBg, del: diff.gutterRemovedBg, ctx: diff.gutterContextBg },
    gutterBorder: diff.gutterBorder,
    lineNumber: diff.lineNumberText,
    marker: { add: diff.markerAdded, del: diff.markerRemoved, ctx: diff.lineNumberText },
    wordBg: { add: diff.wordAddedBg, del: diff.wordRemovedBg },
    hunkBg: diff.hunkHeaderBg,
    hunkText: diff.hunkHeaderText,
    sectionText: diff.sectionText,
    syntax: diff.syntax,
    divider,
    textSecondary,
    text,
}));

export type DiffPalette = ReturnType<typeof paletteOf>;

/** The colours of diffs by their role. The same object is returned as long as the theme stays the same. */
export function useDiffPalette(): DiffPalette {
    return paletteOf(useUnistyles().theme.colors);
}
