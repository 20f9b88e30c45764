/*
 * Draws shimmering names, status dots and provider icons below one another, in the colours of the
 * current theme. The component has no props and no state: the names come from a fixed list, the
 * dots from the theme's status colours, and the icons from kinds that are written into the markup.
 */
import { View } from 'react-native';
import { StyleSheet, useUnistyles } from 'react-native-unistyles';
import { ProviderIcon } from '@/components/kit/marks/ProviderIcon';
import { ShimmerText } from '@/components/kit/motion/ShimmerText';
import { StatusDot } from '@/components/kit/StatusDot';
import { Text } from '@/components/kit/Text';

/**
 * Each name is its own React key as well, so no two may be equal.
 */
const names = [
    'Fix',
    'Rename the settings',
    'A session whose name is longer than any phone is wide, so that it must be cut',
];

export function StatusSection() {
    const { theme } = useUnistyles();
    // status maps names to colours, and each entry gets a row with a still and a pulsing dot. A
    // colour added there shows up without a change here.
    const { text, textSecondary, status } = theme.colors;
    // The two icon lists can use the same keys, because React compares keys only within one array.
    return (
        <View style={styles.list}>
            {names.map((name) => (
                <ShimmerText
                    key={name}
                    text={name}
                    style={styles.name}
                    baseColor={textSecondary}
                    highlightColor={text}
                />
            ))}
            {Object.entries(status).map(([name, color]) => (
                <View key={name} style={styles.row}>
                    <StatusDot color={color} />
                    <StatusDot color={color} isPulsing />
                    <Text style={styles.label}>{name}</Text>
                </View>
            ))}
            <View style={styles.row}>
                {['codex', 'claude', 'grok', 'kimi', 'other'].map((kind) => (
                    <ProviderIcon key={kind} kind={kind} />
                ))}
                {['codex', 'claude', 'grok', 'kimi', 'other'].map((kind) => (
                    <ProviderIcon key={kind} kind={kind} size={28} />
                ))}
            </View>
        </View>
    );
}

const styles = StyleSheet.create((theme) => ({
    list: { gap: 10 },
    row: { flexDirection: 'row', alignItems: 'center', gap: 10 },
    name: { fontSize: 17, lineHeight: 24 },
    label: { fontSize: 14, color: theme.colors.text },
}));
