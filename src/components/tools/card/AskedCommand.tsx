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
    const room = useCommandRoom(width);
    return (
        <View style={styles.column} onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}>
            {room.lines === 1 ? (
                <SingleLine command={command} notes={[folder, notes].filter(Boolean).join(' · ')} room={room} />
            ) : (
                <SeveralLines command={command} folder={folder} notes={notes} room={room} />
            )}
        </View>
    );
}

/** No more than a sign can say here that there is more. */
function SingleLine({ command, notes, room }: { command: string; notes: string; room: CommandRoom }) {
    const shown = cutCommand(command, '', { ...room, columns: room.columns - 2 });
    return (
        <Text numberOfLines={1} style={styles.command}>
            {shown.command}
            {shown.isWhole ? null : <Text style={styles.more}> …</Text>}
            {shown.isWhole && notes ? <Text style={styles.notes}>{` · ${oneLine(notes)}`}</Text> : null}
        </Text>
    );
}

function SeveralLines({ command, folder = '', notes = '', room: { lines, columns } }: Props & { room: CommandRoom }) {
    // Its icon takes the width of three letters.
    const place = cutCommand(folder, '', { lines: Math.floor(lines / 2), columns: columns - 3 });
    const placeLines = folder ? place.command.split('\n').length : 0;
    const left = lines - placeLines - (place.isWhole ? 0 : 1);
    const shown = cutCommand(command, notes, { lines: Math.max(1, left), columns });
    return (
        <>
            <Text numberOfLines={lines} style={styles.command}>
                {shown.command}
            </Text>
            {folder ? (
                <View style={styles.place}>
                    <Icon name="folder-outline" size={14} style={styles.folder} />
                    <Text style={[styles.command, styles.notes, styles.path]}>{place.command}</Text>
                </View>
            ) : null}
            {shown.notes ? <Text style={[styles.command, styles.notes]}>{shown.notes}</Text> : null}
            {place.isWhole && shown.isWhole ? null : (
                <Text style={[styles.more, styles.rest]}>{t('toolView.wholeCommand')}</Text>
            )}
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
