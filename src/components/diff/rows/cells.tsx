/** What the rows of all layouts are made of. Their sizes hold the system's letter size already. */
import type { DiffLineRow, DiffMessageRow } from '@/diff/model';
import { drawnSpans, MARKERS } from '@/diff/rows/geometry';
import { t } from '@/text/t';
import { Text } from './bareViews';
import { LineText, PieceText } from './LineText';
import { renderSpans } from './renderSpans';
import { rowTraits } from './rowTraits';
import type { RowLook } from './useRowLook';

export function CodeCell({ row, look, wraps }: { row: DiffLineRow; look: RowLook; wraps: boolean }) {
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
            {renderSpans(drawnSpans(row.spans), look.palette)}
        </LineText>
    );
}

interface GutterProps {
    row: DiffLineRow;
    look: RowLook;
    /** Beside code that wraps it is as high as that code. */
    wraps: boolean;
    /** Whose number it shows. */
    side?: 'old' | 'new';
}

/** One text, since a long diff has thousands: the number, and a marker that takes two characters. */
export function GutterCell({ row, look, wraps, side = row.type === 'del' ? 'old' : 'new' }: GutterProps) {
    const { type } = row;
    const marker = `\u00a0${MARKERS[type]}`;
    return (
        <LineText
            aria-hidden={wraps}
            allowFontScaling={false}
            selectable={false}
            style={(wraps ? look.gutter : look.pinnedGutter)[type]}
        >
            {look.showLineNumbers && (side === 'old' ? row.oldNo : row.newNo)}
            {type !== 'ctx' && <PieceText style={look.marker[type]}>{marker}</PieceText>}
        </LineText>
    );
}

export function MessageCell({ row, look, wraps }: { row: DiffMessageRow; look: RowLook; wraps: boolean }) {
    return (
        <Text
            allowFontScaling={wraps}
            numberOfLines={wraps ? undefined : 1}
            style={wraps ? look.styles.blockMessage : look.styles.singleMessage}
        >
            {t(row.code === 'binary' ? 'diff.binaryFile' : 'diff.noChanges')}
        </Text>
    );
}
