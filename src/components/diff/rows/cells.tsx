/**
 * The cells of the rows in all layouts. Their sizes already include the system's letter size. The cells of a line are
 * called as functions and not mounted as components: a long diff has thousands of them, and a row is drawn again only
 * when it changes.
 */
import type { DiffLineRow, DiffMessageRow } from '@/diff/model';
import { drawnSpans, MARKERS } from '@/diff/rows/geometry';
import { t } from '@/text/t';
import { Text } from './bareViews';
import { LineText, PieceText } from './LineText';
import { renderSpans } from './renderSpans';
import { rowTraits } from './rowTraits';
import type { RowLook } from './useRowLook';

interface Line {
    row: DiffLineRow;
    look: RowLook;
    /** Whether the code may take several lines. The gutter is as high as the code then. */
    wraps: boolean;
}

export function codeCell({ row, look, wraps }: Line) {
    const { onLineLongPress } = look;
    return (
        <LineText
            allowFontScaling={false}
            numberOfLines={wraps ? undefined : rowTraits.numberOfLines}
            selectable={look.selectable}
            onLongPress={onLineLongPress && (() => onLineLongPress(row))}
            style={(wraps ? look.wrappedLine : look.singleLine)[row.type]}
            {...rowTraits.nameChange(row)}
        >
            {renderSpans(drawnSpans(row.spans), look.palette, rowTraits.fromLeft(row.text))}
        </LineText>
    );
}

/** One text with the line number of the given side, and a marker that takes two characters. */
export function gutterCell({ row, look, wraps }: Line, side: 'old' | 'new' = row.type === 'del' ? 'old' : 'new') {
    const { type } = row;
    const marker = type !== 'ctx' && `\u00a0${MARKERS[type]}`;
    const text = { 'aria-hidden': wraps, allowFontScaling: false, selectable: false };
    const style = (wraps ? look.gutter : look.pinnedGutter)[type];
    if (!look.showLineNumbers) {
        return (
            <LineText {...text} style={style}>
                {marker}
            </LineText>
        );
    }
    return (
        <LineText {...text} style={style}>
            {side === 'old' ? row.oldNo : row.newNo}
            {marker && <PieceText style={look.marker[type]}>{marker}</PieceText>}
        </LineText>
    );
}

function wordsOf(row: DiffMessageRow): string {
    switch (row.code) {
        case 'binary':
            return t('diff.binaryFile');
        case 'empty':
            return t('diff.noChanges');
        case 'endings':
            return t('diff.onlyLineEndings');
        case 'notice':
            return row.text;
    }
}

export function MessageCell({ row, look, wraps }: { row: DiffMessageRow; look: RowLook; wraps: boolean }) {
    return (
        <Text
            allowFontScaling={wraps}
            numberOfLines={wraps ? undefined : 1}
            style={wraps ? look.styles.blockMessage : look.styles.singleMessage}
        >
            {wordsOf(row)}
        </Text>
    );
}
