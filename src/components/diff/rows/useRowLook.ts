/*
 * Turns a diff's settings into the one `look` object that its rows share. `useRowLook` gets the
 * styles through `sharedStyles`, which keeps them per palette and set of sizes and calls
 * `createStyles` only for a new combination, and then joins them with the settings. Both steps are
 * memoized, because the blocks of rows compare `look` by identity.
 */
import { useMemo } from 'react';
import { StyleSheet, type TextStyle } from 'react-native';
import { Typography } from '@/constants/Typography';
import type { DiffLineType } from '@/diff/hunks/hunk';
import type { DiffHunkRow, DiffLineRow } from '@/diff/model';
import type { DiffPalette } from '../useDiffPalette';
import { rowTraits } from './rowTraits';
import type { DiffMetrics } from './useDiffMetrics';

/** The gap between the gutter and the code. */
export const CODE_INDENT = 8;

interface Settings {
    palette: DiffPalette;
    metrics: DiffMetrics;
    gutterWidth: number;
    showLineNumbers: boolean;
    selectable: boolean;
    onLineLongPress?: (row: DiffLineRow) => void;
    onExpandContext?: (hunk: DiffHunkRow) => void;
}

/**
 * All that a row needs besides its own data, in one object, so that a row is drawn again only when one of the two
 * changes.
 */
export type RowLook = Settings & ReturnType<typeof createStyles>;

/**
 * The memos depend on the single fields, so the caller may pass a new settings object at each
 * render. The two callbacks have to keep their identity, though: a new one makes a new look, and
 * the mounted rows are drawn again.
 */
export function useRowLook(settings: Settings): RowLook {
    const { palette, metrics, gutterWidth, showLineNumbers, selectable, onLineLongPress, onExpandContext } = settings;
    const styles = useMemo(
        () => sharedStyles(palette, metrics, gutterWidth, showLineNumbers),
        [palette, metrics, gutterWidth, showLineNumbers],
    );
    return useMemo(
        () => ({
            ...styles,
            palette,
            metrics,
            gutterWidth,
            showLineNumbers,
            selectable,
            onLineLongPress,
            onExpandContext,
        }),
        [styles, palette, metrics, gutterWidth, showLineNumbers, selectable, onLineLongPress, onExpandContext],
    );
}

/**
 * Held weakly by palette, so the styles of a palette that is no longer used can be freed with it.
 */
const madeStyles = new WeakMap<DiffPalette, Map<string, ReturnType<typeof createStyles>>>();

/** Shares the styles between diffs: a transcript has many, and nearly all look alike. */
function sharedStyles(palette: DiffPalette, metrics: DiffMetrics, gutterWidth: number, hasNumbers: boolean) {
    const bySize = madeStyles.get(palette) ?? new Map<string, ReturnType<typeof createStyles>>();
    // Has to contain each value besides the palette that `createStyles` reads, or diffs of
    // different sizes would share styles. An example is `12,18,7.2,40,true`.
    const size = [metrics.fontSize, metrics.lineHeight, metrics.charWidth, gutterWidth, hasNumbers].join();
    const styles = bySize.get(size) ?? createStyles(palette, metrics, gutterWidth, hasNumbers);
    madeStyles.set(palette, bySize.set(size, styles));
    return styles;
}

const byType = <Style extends TextStyle>(style: (type: DiffLineType) => Style) =>
    StyleSheet.create({ add: style('add'), del: style('del'), ctx: style('ctx') });

function createStyles(palette: DiffPalette, metrics: DiffMetrics, gutterWidth: number, hasNumbers: boolean) {
    const { fontSize, lineHeight, charWidth } = metrics;
    const mono = { ...Typography.mono(), ...rowTraits.flat, fontSize, lineHeight, includeFontPadding: false };
    // Keeps the line height of `mono`, so numbers in size 11 stand in rows of 18 beside code in
    // size 12.
    const small = { ...mono, fontSize: fontSize - 1 };
    // Code is aligned to the left, even if it begins with a script that runs from the right.
    const code = { ...mono, color: palette.syntax.plain, paddingLeft: CODE_INDENT, textAlign: 'left' } as const;
    // Brings back the full font size inside the smaller gutter text. At a character width of 7.2,
    // the marker's two characters then take 14.4, which is the difference between the paddings of
    // 18 and 3.6 below.
    const marker = (type: DiffLineType) => ({ ...rowTraits.flat, fontSize, color: palette.marker[type] });
    const gutter = (type: DiffLineType) => ({
        ...small,
        ...(hasNumbers ? { color: palette.lineNumber } : marker(type)),
        width: gutterWidth,
        // An unchanged line has no marker, so its padding fills the marker's place.
        paddingRight: (type === 'ctx' ? 2.5 : 0.5) * charWidth,
        textAlign: 'right' as const,
        backgroundColor: palette.gutterBg[type],
    });
    // Leaves the size open: `singleMessage` has to fit into one row, while `blockMessage` stands
    // by itself with a size and padding of its own.
    const message = { ...Typography.default(), color: palette.textSecondary };
    // `singleLine` and `pinnedGutter` are fixed at one row's height, on which placing rows by
    // their index relies. `wrappedLine` and `gutter` set no height, so they can grow with lines
    // that break.
    return {
        singleLine: byType((type) => ({
            ...code,
            ...rowTraits.keepBlanks,
            height: lineHeight,
            backgroundColor: palette.rowBg[type],
        })),
        wrappedLine: byType((type) => ({
            ...code,
            flex: 1,
            minWidth: 0,
            // Full lines would otherwise reach the edge of the screen.
            paddingRight: CODE_INDENT / 2,
            backgroundColor: palette.rowBg[type],
        })),
        gutter: byType(gutter),
        pinnedGutter: byType((type) => ({ ...gutter(type), height: lineHeight })),
        marker: byType(marker),
        styles: StyleSheet.create({
            hunkBar: { height: lineHeight, paddingHorizontal: CODE_INDENT, backgroundColor: palette.hunkBg },
            hunkText: { ...small, ...rowTraits.keepBlanks, color: palette.hunkText },
            section: { color: palette.sectionText },
            hunkGutter: {
                ...small,
                height: lineHeight,
                textAlign: 'center',
                color: palette.hunkText,
                backgroundColor: palette.hunkBg,
            },
            singleMessage: { ...message, fontSize, lineHeight, height: lineHeight, paddingLeft: CODE_INDENT },
            blockMessage: { ...message, fontSize: 13, padding: 16, textAlign: 'center' },
            emptyGutter: { height: lineHeight },
            row: { flexDirection: 'row' },
            half: { flex: 1, flexDirection: 'row' },
            emptyHalf: { flex: 1, minHeight: lineHeight, backgroundColor: palette.hunkBg },
            divider: { width: 1, backgroundColor: palette.divider },
        }),
    };
}
