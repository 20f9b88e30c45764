/*
 * Draws a label and its figure above a track that is filled in proportion to `value / maxValue`.
 * Assistive technology gets the whole as a single image, named by label and figure.
 */
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { scaledLines } from '@/components/kit/scaledLines';
import { Text } from '@/components/kit/Text';

interface Props {
    label: string;
    value: number;
    /** The value that would fill the whole track. */
    maxValue: number;
    color: string;
}

export function UsageBar({ label, value, maxValue, color }: Props) {
    // Keeps the fill between 0 and 100 per cent: 50 of 200 gives 0.25, and 300 of 200 is capped at
    // 1. A zero, negative or NaN value leaves the track empty. Infinity divided by infinity is
    // NaN, which `|| 1` turns into a full track.
    const share = maxValue > 0 && value > 0 ? Math.min(value / maxValue || 1, 1) : 0;
    const figure = value.toLocaleString();
    return (
        <View accessible role="img" aria-label={`${label}: ${figure}`} style={styles.bar}>
            <View style={styles.texts}>
                <Text numberOfLines={scaledLines(1)} style={styles.label}>
                    {label}
                </Text>
                <Text style={styles.figure}>{figure}</Text>
            </View>
            <View style={styles.track}>
                <View style={[styles.fill, { width: `${share * 100}%`, backgroundColor: color }]} />
            </View>
        </View>
    );
}

const styles = StyleSheet.create(({ colors }) => ({
    bar: { gap: 6 },
    texts: { flexDirection: 'row', gap: 12 },
    label: { flex: 1, fontSize: 14, color: colors.text },
    figure: { fontSize: 14, color: colors.textSecondary },
    track: { height: 8, overflow: 'hidden', borderRadius: 4, backgroundColor: colors.divider },
    fill: { height: 8, borderRadius: 4 },
}));
