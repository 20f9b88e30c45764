import type { ReactNode } from 'react';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { layout } from '@/components/kit/dimensions/layout';
import { useIsTablet } from '@/components/kit/dimensions/useLayoutDimensions';

/** A row of the dock, as wide as the composer. Beside it, touches reach the transcript. */
export function CenteredInputWidth(props: { horizontalPadding?: number; children: ReactNode }) {
    const usual = useIsTablet() ? 12 : 8;
    return (
        <View style={[styles.row, { paddingHorizontal: props.horizontalPadding ?? usual }]}>
            <View style={styles.column}>{props.children}</View>
        </View>
    );
}

const styles = StyleSheet.create({
    row: { width: '100%', alignItems: 'center', pointerEvents: 'box-none', _web: { pointerEvents: 'none' } },
    column: { width: '100%', maxWidth: layout.maxWidth, pointerEvents: 'box-none', _web: { pointerEvents: 'auto' } },
});
