import { type StyleProp, View, type ViewStyle } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';

interface TerminalLine {
    kind: 'command' | 'comment';
    text: string;
}

interface TerminalBlockProps {
    lines: readonly TerminalLine[];
    style?: StyleProp<ViewStyle>;
}

/** Lines for a shell, to read or to copy. A terminal looks the same in every theme. */
export function TerminalBlock({ lines, style }: TerminalBlockProps) {
    return (
        <View style={[styles.panel, style]}>
            {lines.map(({ kind, text }) => (
                <View key={text} style={styles.line}>
                    {/* The prompt sign is a text of its own, so that it is not copied with the command. */}
                    {kind === 'command' ? <Text style={[styles.text, styles.prompt]}>{'$\u00a0'}</Text> : null}
                    <Text selectable style={[styles.text, styles.content, kind === 'comment' && styles.comment]}>
                        {text}
                    </Text>
                </View>
            ))}
        </View>
    );
}

const styles = StyleSheet.create({
    panel: {
        alignSelf: 'stretch',
        paddingVertical: 14,
        paddingHorizontal: 16,
        borderWidth: 1,
        borderRadius: 14,
        borderColor: '#24463f',
        backgroundColor: '#14352f',
    },
    line: { flexDirection: 'row' },
    text: { ...Typography.mono(), fontSize: 14, lineHeight: 24, color: '#f0ebe0' },
    prompt: { color: '#6fae74' },
    // By default a browser does not break a long word, such as an address.
    content: { flex: 1, _web: { overflowWrap: 'anywhere' } },
    comment: { color: '#8fae8a' },
});
