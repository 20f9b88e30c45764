import { type TextProps, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { StartCutText } from '@/components/kit/StartCutText';
import { scaledLines } from '@/components/kit/scaledLines';
import { Text } from '@/components/kit/Text';
import { startCut } from '@/platform/screen/startCut';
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
 * A line about a call. If it ends in a path that is too long, the folders are cut at their beginning and the file's name
 * stays, or at least the end of it. While reading or editing a file waits for permission, nothing of the path is cut.
 */
export function CallLine({ text, tool, style, end = '' }: Props) {
    const lines = scaledLines(1);
    const [start, folders, fileName] = splitAtFileName(text, tool);
    const isWhole = isAwaitingPermission(tool) && /^(read|edit)$/.test(getToolSummaryCategory(tool.name));
    if (folders === undefined || isWhole) {
        return (
            <Text numberOfLines={isWhole ? undefined : lines} style={style}>
                {start}
                {folders === undefined ? null : startCut.line(`${folders}${fileName}`)}
                {end}
            </Text>
        );
    }
    const beginning = start ? (
        <Text numberOfLines={1} style={[style, styles.start]}>
            {start}
        </Text>
    ) : null;
    const place = <StartCutText style={[style, styles.folders]}>{folders}</StartCutText>;
    const name = (
        <StartCutText ellipsizeMode="middle" style={[style, styles.fileName]}>
            {fileName + end}
        </StartCutText>
    );
    if (lines > 1) {
        // The name gets the whole width of the second line.
        return (
            <View style={[styles.line, styles.twoLines]}>
                <View style={[styles.line, styles.folders]}>
                    {beginning}
                    {place}
                </View>
                {name}
            </View>
        );
    }
    return (
        <View style={styles.line}>
            {beginning}
            <View style={[styles.line, styles.path]}>
                {place}
                {name}
            </View>
        </View>
    );
}

const styles = StyleSheet.create({
    line: { flexDirection: 'row' },
    path: { flex: 1, minWidth: 0 },
    twoLines: { flexWrap: 'wrap' },
    start: { flexShrink: 0 },
    folders: { flexShrink: 1 },
    fileName: { flexShrink: 0, maxWidth: '100%' },
});
