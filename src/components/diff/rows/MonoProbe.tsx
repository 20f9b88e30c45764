import { StyleSheet } from 'react-native';
import { useStore } from 'zustand';
import { Typography } from '@/constants/Typography';
import { charWidths, PROBE_TEXT, recordProbeWidth } from '@/diff/rows/charWidths';
import { Text, View } from './bareViews';

/** Measures the code font at one size with an invisible text, which is unmounted once that size is known. */
export function MonoProbe({ fontSize }: { fontSize: number }) {
    if (useStore(charWidths, (widths) => fontSize in widths)) return null;
    return (
        <View aria-hidden style={styles.room}>
            <Text
                allowFontScaling={false}
                numberOfLines={1}
                style={[styles.probe, { fontSize }]}
                onLayout={({ nativeEvent }) => recordProbeWidth(fontSize, nativeEvent.layout.width)}
            >
                {PROBE_TEXT}
            </Text>
        </View>
    );
}

const styles = StyleSheet.create({
    // With a width of its own: in a narrow card the text would be measured only as wide as the card.
    room: {
        position: 'absolute',
        top: -9999,
        left: -9999,
        width: 5000,
        alignItems: 'flex-start',
        opacity: 0,
        pointerEvents: 'none',
    },
    probe: { ...Typography.mono(), includeFontPadding: false },
});
