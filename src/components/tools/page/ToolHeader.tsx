import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import type { ToolCall } from '@/sync/transcript/messageTypes';
import { readFromLeft } from '@/utils/strings/readFromLeft';
import type { Metadata } from '@/wire/metadata';
import { oneLine } from '../words/oneLine';
import { isTerminalToolName } from '../words/toolCategories';
import { getToolPageTitle } from './pageWords';

/** How many characters at the end of a long title always show: a file's name, or a command's last words. */
const TAIL = 14;

/** The title of a message's page. It is two texts, since a browser cannot cut one in the middle. */
export function ToolHeader({ tool, metadata }: { tool?: ToolCall; metadata: Metadata | null }) {
    const title = oneLine(getToolPageTitle(tool, metadata));
    // A plain space would be dropped where the two texts meet.
    const characters = [...title.replaceAll(' ', '\u00A0')];
    const isLong = characters.length > TAIL * 1.5;
    const drawn = tool && isTerminalToolName(tool.name) ? readFromLeft : String;
    return (
        <View accessible role="heading" aria-label={title} style={styles.line}>
            <Text numberOfLines={1} style={[styles.title, styles.head]}>
                {drawn(isLong ? characters.slice(0, -TAIL).join('') : title)}
            </Text>
            {isLong ? (
                <Text numberOfLines={1} style={[styles.title, styles.tail]}>
                    {drawn(characters.slice(-TAIL).join(''))}
                </Text>
            ) : null}
        </View>
    );
}

const styles = StyleSheet.create((theme) => ({
    line: { width: '100%', flexDirection: 'row', justifyContent: 'center' },
    title: { ...Typography.default('semiBold'), fontSize: 16, color: theme.colors.header.tint },
    head: { flexShrink: 1 },
    tail: { flexShrink: 0, maxWidth: '60%' },
}));
