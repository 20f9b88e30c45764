import { PixelRatio, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { useLayoutDimensions } from '@/components/kit/dimensions/useLayoutDimensions';
import { Icon } from '@/components/kit/Icon';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { t } from '@/text/t';
import { isTabletWide } from '@/utils/deviceClass';
import { sidebarWidth } from '@/utils/sidebarWidth';
import { useRoomAboveAnswers } from '../prompts/useRoomAboveAnswers';
import { type CommandRoom, cutCommand } from '../words/cutCommand';
import { oneLine } from '../words/oneLine';

const FONT_SIZE = 13;
const LINE_HEIGHT = 19;
/** Of every letter of the face, in its size. */
const LETTER_WIDTH = 0.6;
/** What stands beside the command in its row: margins, icon, seconds and spinner. */
const BESIDE = 132;

function useCommandRoom(): CommandRoom {
    const { width } = useLayoutDimensions();
    const free = useRoomAboveAnswers();
    const scale = PixelRatio.getFontScale();
    const content = isTabletWide(width) ? width - sidebarWidth(width) : width;
    return {
        lines: Math.min(10, Math.max(2, Math.floor(free / (LINE_HEIGHT * scale)))),
        columns: Math.max(12, Math.floor((content - BESIDE) / (FONT_SIZE * LETTER_WIDTH * scale))),
    };
}

/** A command that waits for permission. Where it is longer than its room, a last line says so. */
export function AskedCommand({ command, folder }: { command: string; folder?: string }) {
    const { text, isWhole } = cutCommand(command, useCommandRoom());
    return (
        <View style={styles.column}>
            <Text style={styles.command}>{text}</Text>
            {folder ? (
                <View style={styles.place}>
                    <Icon name="folder-outline" size={14} style={styles.folder} />
                    <Text style={[styles.folder, styles.path]}>{oneLine(folder)}</Text>
                </View>
            ) : null}
            {isWhole ? null : <Text style={styles.rest}>{t('toolView.wholeCommand')}</Text>}
        </View>
    );
}

const styles = StyleSheet.create((theme) => ({
    column: { paddingVertical: 10 },
    command: { ...Typography.mono(), fontSize: FONT_SIZE, lineHeight: LINE_HEIGHT, color: theme.colors.text },
    place: { flexDirection: 'row', alignItems: 'center', gap: 5 },
    path: { flex: 1 },
    folder: { fontSize: FONT_SIZE, lineHeight: LINE_HEIGHT, color: theme.colors.textSecondary },
    rest: {
        ...Typography.default('semiBold'),
        marginTop: 2,
        fontSize: FONT_SIZE,
        lineHeight: LINE_HEIGHT,
        color: theme.colors.textLink,
    },
}));
