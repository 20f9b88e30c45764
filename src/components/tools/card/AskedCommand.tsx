import { useState } from 'react';
import { PixelRatio, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { useLayoutDimensions } from '@/components/kit/dimensions/useLayoutDimensions';
import { Icon } from '@/components/kit/Icon';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { t } from '@/text/t';
import { useRoomAboveAnswers } from '../prompts/useRoomAboveAnswers';
import { type CommandRoom, cutCommand } from '../words/cutCommand';
import { oneLine } from '../words/oneLine';

const FONT_SIZE = 13;
const LINE_HEIGHT = 19;
const MARGIN = 10;
const MOST_LINES = 10;
/** Of every letter of the face, in its size. */
const LETTER_WIDTH = 0.6;
/** What stands beside the command in its row: margins, icon, seconds and spinner. */
const BESIDE = 132;

/** In whole lines, one at least. The column's width is known once it has been drawn. */
function useCommandRoom(columnWidth: number | null): CommandRoom {
    const { width } = useLayoutDimensions();
    const free = useRoomAboveAnswers() - 2 * MARGIN;
    const scale = PixelRatio.getFontScale();
    return {
        lines: Math.min(MOST_LINES, Math.max(1, Math.floor(free / (LINE_HEIGHT * scale)))),
        columns: Math.max(12, Math.floor((columnWidth ?? width - BESIDE) / (FONT_SIZE * LETTER_WIDTH * scale))),
    };
}

interface Props {
    command: string;
    folder?: string;
    /** What else its call says. */
    notes?: string;
}

/** A command that waits for permission. Where it is longer than its room, a last line says so. */
export function AskedCommand({ command, folder, notes = '' }: Props) {
    const [width, setWidth] = useState<number | null>(null);
    const { lines, columns } = useCommandRoom(width);
    // In a single line no more than a sign can say that there is more.
    const isSingle = lines === 1;
    const place = folder && oneLine(folder);
    const placeLines = place ? Math.min(Math.ceil((place.length + 3) / columns), Math.floor(lines / 2)) : 0;
    const room = { lines: lines - placeLines, columns: isSingle ? columns - 2 : columns };
    const shown = cutCommand(command, notes, room);
    const isWhole = shown.isWhole && (!place || placeLines > 0);
    return (
        <View style={styles.column} onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}>
            <Text numberOfLines={lines} style={styles.command}>
                {shown.command}
                {isSingle && !isWhole ? <Text style={styles.more}> …</Text> : null}
            </Text>
            {placeLines > 0 ? (
                <View style={styles.place}>
                    <Icon name="folder-outline" size={14} style={styles.folder} />
                    <Text numberOfLines={placeLines} style={[styles.folder, styles.path]}>
                        {place}
                    </Text>
                </View>
            ) : null}
            {shown.notes ? <Text style={[styles.command, styles.notes]}>{shown.notes}</Text> : null}
            {isSingle || isWhole ? null : <Text style={[styles.more, styles.rest]}>{t('toolView.wholeCommand')}</Text>}
        </View>
    );
}

const styles = StyleSheet.create((theme) => ({
    column: { paddingVertical: MARGIN },
    command: { ...Typography.mono(), fontSize: FONT_SIZE, lineHeight: LINE_HEIGHT, color: theme.colors.text },
    notes: { color: theme.colors.textSecondary },
    place: { flexDirection: 'row', alignItems: 'center', gap: 5 },
    path: { flex: 1 },
    folder: { fontSize: FONT_SIZE, lineHeight: LINE_HEIGHT, color: theme.colors.textSecondary },
    more: { color: theme.colors.textLink },
    rest: { ...Typography.default('semiBold'), fontSize: FONT_SIZE, lineHeight: LINE_HEIGHT },
}));
