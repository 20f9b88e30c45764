/*
 * Draws one line with the state of the connection, followed by a mark for each tool whose presence
 * is known.
 */
import { memo } from 'react';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { StatusDot } from '@/components/kit/StatusDot';
import { Text } from '@/components/kit/Text';
import type { AgentInputProps } from '../agentInputProps';

/**
 * These are the keys looked up in `cliStatus`, and their order is the order on screen. A name
 * whose entry is undefined is left out, which is not the same as missing: `{ claude: true, codex:
 * false }` gives `✓ claude` and `✗ codex`, and nothing for `gemini`.
 */
const HARNESSES = ['claude', 'codex', 'gemini'] as const;

/**
 * `memo` compares `connectionStatus` by reference, so a new object with equal fields still causes
 * a render.
 */
export const AgentInputStatusRow = memo(({ connectionStatus }: Pick<AgentInputProps, 'connectionStatus'>) => {
    // Without a status the row takes up no room, not even its minimum height.
    if (!connectionStatus) return null;
    const { text, color, dotColor, isPulsing, cliStatus } = connectionStatus;
    return (
        <View testID="composer-status" style={styles.row}>
            <View style={styles.state}>
                <StatusDot color={dotColor} isPulsing={isPulsing} size={6} />
                <Text numberOfLines={1} style={[styles.text, { color }]}>
                    {text}
                </Text>
            </View>
            {HARNESSES.filter((name) => cliStatus?.[name] !== undefined).map((name) => (
                <Text key={name} style={[styles.text, cliStatus?.[name] ? styles.present : styles.missing]}>
                    {`${cliStatus?.[name] ? '✓' : '✗'} ${name}`}
                </Text>
            ))}
        </View>
    );
});

const styles = StyleSheet.create((theme) => ({
    row: {
        flexDirection: 'row',
        alignItems: 'center',
        minHeight: 20,
        gap: 11,
        paddingHorizontal: 16,
        paddingBottom: 4,
    },
    state: { flexDirection: 'row', flexShrink: 1, alignItems: 'center', gap: 6 },
    text: { flexShrink: 1, fontSize: 11 },
    present: { color: theme.colors.success },
    missing: { color: theme.colors.textDestructive },
}));
