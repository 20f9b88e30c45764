import { useFocusEffect } from 'expo-router';
import { useCallback, useEffect } from 'react';
import { PixelRatio, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { MonoProbe } from '@/components/diff/rows/MonoProbe';
import { DEFAULT_DIFF_FONT_SIZE } from '@/components/diff/rows/useDiffMetrics';
import { diffSyntax } from '@/diff/colouring/diffSyntax';
import { nameOrder } from '@/sync/files/changes/workingCopyItems';
import { sync } from '@/sync/sync';
import { AllFilesDiffView } from './AllFilesDiffView';

const REQUESTS_GONE_MS = 30;

/** Every changed file of a session as a diff. `file` is the one to scroll to. */
export function SessionChanges({ id, file }: { id: string; file?: string }) {
    useFocusEffect(useCallback(() => sync.openReview(id), [id]));
    // The time in which git is asked is used to start the syntax colouring, load the order of names and measure the
    // code's font.
    useEffect(() => {
        const timer = setTimeout(() => {
            diffSyntax.warmUp();
            nameOrder();
        }, REQUESTS_GONE_MS);
        return () => clearTimeout(timer);
    }, []);
    return (
        <View style={styles.page}>
            <MonoProbe fontSize={DEFAULT_DIFF_FONT_SIZE * PixelRatio.getFontScale()} />
            <AllFilesDiffView sessionId={id} scrollToFile={file} />
        </View>
    );
}

const styles = StyleSheet.create((theme) => ({
    page: { flex: 1, backgroundColor: theme.colors.surface },
}));
