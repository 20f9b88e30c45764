import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { PiecewiseText } from '@/components/kit/PiecewiseText';
import { Typography } from '@/constants/Typography';
import { markTurningSigns } from '@/utils/strings/markTurningSigns';

/** A block of plain code, in full and with its long lines wrapped. It has no colours, whatever its `language`. */
export function CodeView({ code }: { code: string; language?: string }) {
    return (
        <View style={styles.block}>
            <PiecewiseText text={markTurningSigns(code)} style={styles.code} />
        </View>
    );
}

const styles = StyleSheet.create((theme) => ({
    // `maxWidth`: where nothing stretches it, a browser would make it as wide as its longest word.
    block: { maxWidth: '100%', padding: 12, borderRadius: 6, backgroundColor: theme.colors.surfaceHigh },
    code: { ...Typography.legacy.systemMono(), fontSize: 12, lineHeight: 18, color: theme.colors.text },
}));
