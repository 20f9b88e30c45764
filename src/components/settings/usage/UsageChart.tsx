import { useRef } from 'react';
import { ScrollView, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Text } from '@/components/kit/Text';
import type { UsageEntry } from '@/sync/relay/resources/apiUsage';
import { chartColumns, METRIC_COLORS, type UsageMetric } from './usageFigures';

interface Props {
    entries: readonly UsageEntry[];
    metric: UsageMetric;
    /** The height of the highest bar. */
    height: number;
}

const VALUE_HEIGHT = 18;

/** If the columns do not fit, the chart opens scrolled to the newest. */
export function UsageChart({ entries, metric, height }: Props) {
    const row = useRef<ScrollView>(null);
    return (
        <ScrollView
            ref={row}
            horizontal
            // Takes the focus, so that a keyboard can scroll to the columns that are out of view.
            tabIndex={0}
            bounces={false}
            overScrollMode="never"
            showsHorizontalScrollIndicator={false}
            contentContainerStyle={styles.row}
            onContentSizeChange={() => row.current?.scrollToEnd({ animated: false })}
        >
            {chartColumns(entries, metric, height).map(({ place, time, value, showsValue, barHeight }) => (
                <View key={place} accessible role="img" aria-label={`${time}: ${value}`} style={styles.column}>
                    <View style={[styles.plot, { height: height + VALUE_HEIGHT }]}>
                        {showsValue ? <Label text={value} /> : null}
                        <View style={[styles.bar, { height: barHeight, backgroundColor: METRIC_COLORS[metric] }]} />
                    </View>
                    <View style={styles.time}>
                        <Label text={time} />
                    </View>
                </View>
            ))}
        </ScrollView>
    );
}

/** Does not grow with the system's letter size, because it has to fit its column. */
const Label = ({ text }: { text: string }) => (
    <Text numberOfLines={1} allowFontScaling={false} style={styles.label}>
        {text}
    </Text>
);

const styles = StyleSheet.create((theme) => ({
    row: { flexGrow: 1, paddingTop: 12, paddingBottom: 20, paddingHorizontal: 12 },
    column: { flexGrow: 1, width: 42 },
    plot: { alignItems: 'center', justifyContent: 'flex-end', gap: 4 },
    bar: { width: '76%', maxWidth: 56, borderRadius: 4 },
    time: { alignSelf: 'center', marginTop: 16, transform: [{ rotate: '-45deg' }] },
    // A long figure may reach over the gaps beside its bar.
    label: { width: 56, textAlign: 'center', fontSize: 10, lineHeight: 14, color: theme.colors.textSecondary },
}));
