import { useLayoutEffect, useState } from 'react';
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
/** The width of a letter in the monospaced font, as a part of the font size. */
const LETTER_WIDTH = 0.6;
/** What stands beside the command in its row: margins, icon, seconds and spinner. */
const BESIDE = 132;

/** The room for a command: one line at least. The column's width is only known after its first layout. */
function useCommandRoom(columnWidth: number | null): CommandRoom {
    const { width } = useLayoutDimensions();
    const free = useRoomAboveAnswers() - 2 * MARGIN;
    const scale = PixelRatio.getFontScale();
    return {
        lines: Math.min(MOST_LINES, Math.max(1, Math.floor(free / (LINE_HEIGHT * scale)))),
        columns: Math.max(12, Math.floor((columnWidth ?? width - BESIDE) / (FONT_SIZE * LETTER_WIDTH * scale))),
    };
}

interface Asked {
    command: string;
    folder: string;
    /** What the call says besides its command. */
    notes: string;
}

function cutToRoom({ command, folder, notes }: Asked, { lines, columns }: CommandRoom): Asked & { isWhole: boolean } {
    if (lines === 1) {
        const shown = cutCommand(command, '', { lines, columns: columns - 2 });
        const beside = shown.isWhole ? oneLine([folder, notes].filter(Boolean).join(' · ')) : '';
        return { ...shown, folder: '', notes: beside };
    }
    // The folder's icon takes the width of three letters.
    const place = cutCommand(folder, '', { lines: Math.floor(lines / 2), columns: columns - 3 });
    const placeLines = folder ? place.command.split('\n').length : 0;
    const left = lines - placeLines - (place.isWhole ? 0 : 1);
    const shown = cutCommand(command, notes, { lines: Math.max(1, left), columns });
    return { ...shown, folder: place.command, isWhole: place.isWhole && shown.isWhole };
}

interface Props {
    command: string;
    folder?: string;
    notes?: string;
    /** Called with the words for a screen reader: what is shown of the command, and whether there is more. */
    onShown?: (words: string) => void;
}

/** A command that waits for permission. Where it is longer than its room, a last line says so. */
export function AskedCommand({ command, folder = '', notes = '', onShown }: Props) {
    const [width, setWidth] = useState<number | null>(null);
    const room = useCommandRoom(width);
    const shown = cutToRoom({ command, folder, notes }, room);
    const rest = shown.isWhole ? '' : t('toolView.wholeCommand');
    const words = [shown.command, shown.folder, shown.notes, rest].filter(Boolean).join(', ');
    useLayoutEffect(() => onShown?.(words), [onShown, words]);
    return (
        <View style={styles.column} onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}>
            {room.lines === 1 ? <SingleLine {...shown} /> : <SeveralLines {...shown} lines={room.lines} />}
        </View>
    );
}

type Shown = ReturnType<typeof cutToRoom>;

/** With room for only one line, a "…" is all that can say that there is more. */
function SingleLine({ command, notes, isWhole }: Shown) {
    return (
        <Text numberOfLines={1} style={styles.command}>
            {command}
            {isWhole ? null : <Text style={styles.more}> …</Text>}
            {notes ? <Text style={styles.notes}>{` · ${notes}`}</Text> : null}
        </Text>
    );
}

/** Speech input finds a button by its text. The spaces at the ends of the lines keep their words apart there. */
function SeveralLines({ command, folder, notes, isWhole, lines }: Shown & { lines: number }) {
    return (
        <>
            <Text numberOfLines={lines} style={styles.command}>
                {command}
                {folder || notes || !isWhole ? ' ' : null}
            </Text>
            {folder ? (
                <View style={styles.place}>
                    <Icon name="folder-outline" size={14} style={styles.folder} />
                    <Text style={[styles.command, styles.notes, styles.path]}>
                        {folder}
                        {notes || !isWhole ? ' ' : null}
                    </Text>
                </View>
            ) : null}
            {notes ? (
                <Text style={[styles.command, styles.notes]}>
                    {notes}
                    {isWhole ? null : ' '}
                </Text>
            ) : null}
            {isWhole ? null : <Text style={[styles.more, styles.rest]}>{t('toolView.wholeCommand')}</Text>}
        </>
    );
}

const styles = StyleSheet.create((theme) => ({
    column: { paddingVertical: MARGIN },
    command: { ...Typography.mono(), fontSize: FONT_SIZE, lineHeight: LINE_HEIGHT, color: theme.colors.text },
    notes: { color: theme.colors.textSecondary },
    place: { flexDirection: 'row', gap: 5 },
    path: { flex: 1, minWidth: 0 },
    folder: { lineHeight: LINE_HEIGHT, color: theme.colors.textSecondary },
    more: { color: theme.colors.textLink },
    rest: { ...Typography.default('semiBold'), fontSize: FONT_SIZE, lineHeight: LINE_HEIGHT },
}));
