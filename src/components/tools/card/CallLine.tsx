import { type TextProps, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { StartCutText } from '@/components/kit/StartCutText';
import { scaledLines } from '@/components/kit/scaledLines';
import { Text } from '@/components/kit/Text';
import type { ToolCall } from '@/sync/transcript/messageTypes';
import { isAwaitingPermission } from '../words/isAwaitingPermission';
import { splitAtFileName } from '../words/splitAtFileName';
import { getToolSummaryCategory } from '../words/toolCategories';

interface Props {
    text: string;
    tool: ToolCall;
    style: TextProps['style'];
    /** Stands behind the text, on the same line. */
    end?: string;
}

/**
 * A line about a call. If it ends in a path that is too long, the folders are cut and the file's name stays, or at
 * least the end of it. While an edit waits for permission, nothing of the path is cut.
 */
export function CallLine({ text, tool, style, end = '' }: Props) {
    const lines = scaledLines(1);
    const [start, fileName] = splitAtFileName(text, tool);
    const isWhole = isAwaitingPermission(tool) && getToolSummaryCategory(tool.name) === 'edit';
    if (!fileName || isWhole) {
        return (
            <Text numberOfLines={isWhole ? undefined : lines} style={style}>
                {start}
                {fileName}
                {end}
            </Text>
        );
    }
    return (
        <View style={[styles.line, lines > 1 && styles.twoLines]}>
            <Text numberOfLines={1} style={[style, styles.start]}>
                {start}
            </Text>
            <StartCutText ellipsizeMode="middle" style={[style, lines > 1 ? styles.start : styles.fileName]}>
                {fileName + end}
            </StartCutText>
        </View>
    );
}

const styles = StyleSheet.create({
    line: { flexDirection: 'row' },
    twoLines: { flexWrap: 'wrap' },
    start: { flexShrink: 1 },
    fileName: { flexShrink: 0, maxWidth: '75%' },
});
