import type { ReactNode } from 'react';
import { StyleSheet, type TextStyle } from 'react-native';
import type { DiffSpan } from '@/diff/model';
import { memoizeLast } from '@/utils/values/memoizeLast';
import type { DiffPalette } from '../useDiffPalette';
import { PieceText } from './LineText';
import { rowTraits } from './rowTraits';

/** The styles of each colour class: for unchanged text, for an added word and for a removed word. */
const stylesOf = memoizeLast(({ syntax, wordBg }: DiffPalette) => {
    const { flat } = rowTraits;
    const entries = Object.entries(syntax).map(([kind, color]): [string, Record<DiffSpan['e'], TextStyle>] => [
        kind,
        StyleSheet.create({
            0: { ...flat, color },
            1: { ...flat, color, backgroundColor: wordBg.add },
            2: { ...flat, color, backgroundColor: wordBg.del },
        }),
    ]);
    return new Map(entries);
});

/**
 * The pieces of a line, to be put into a text of the plain colour. `mark` stands before them. An empty line becomes a
 * blank, so that it keeps its height.
 */
export function renderSpans(spans: readonly DiffSpan[], palette: DiffPalette, mark = ''): ReactNode {
    const styles = stylesOf(palette);
    const pieces: ReactNode[] = [];
    let plain = mark;
    for (const { t, k, e } of spans) {
        // Neighbours in the plain colour become one piece, because each piece is laid out and painted by itself.
        if (e === 0 && palette.syntax[k] === palette.syntax.plain) {
            plain += t;
            continue;
        }
        if (plain) pieces.push(plain);
        plain = '';
        pieces.push(
            <PieceText key={pieces.length} style={styles.get(k)?.[e]}>
                {t}
            </PieceText>,
        );
    }
    if (pieces.length === 0) return plain || ' ';
    return plain ? [...pieces, plain] : pieces;
}
