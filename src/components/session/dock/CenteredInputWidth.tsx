import { type ReactNode, useRef } from 'react';
import { type LayoutChangeEvent, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { layout } from '@/components/kit/dimensions/layout';
import { useIsTablet } from '@/components/kit/dimensions/useLayoutDimensions';

interface Props {
    horizontalPadding?: number;
    /**
     * Touches between the parts of this row reach the transcript too. In a browser, a part that wants touches has to
     * say so.
     */
    isPorous?: boolean;
    /** Takes up no room, but keeps its children mounted. */
    isHidden?: boolean;
    /** Called when the row's height changes, but not when it only moves. A hidden row has no height. */
    onHeightChange?: (height: number) => void;
    children: ReactNode;
}

/** A row of the dock, as wide as the composer. Beside it, touches reach the transcript. */
export function CenteredInputWidth(props: Props) {
    const height = useRef(0);
    const measure = ({ nativeEvent: { layout: now } }: LayoutChangeEvent) => {
        if (now.height !== height.current) props.onHeightChange?.(now.height);
        height.current = now.height;
    };
    const usual = useIsTablet() ? 12 : 8;
    return (
        <View
            onLayout={props.onHeightChange && measure}
            style={[
                styles.row,
                props.isHidden && styles.hidden,
                { paddingHorizontal: props.horizontalPadding ?? usual },
            ]}
        >
            <View style={[styles.column, !props.isPorous && styles.solid]}>{props.children}</View>
        </View>
    );
}

const styles = StyleSheet.create({
    row: { width: '100%', alignItems: 'center', pointerEvents: 'box-none', _web: { pointerEvents: 'none' } },
    hidden: { display: 'none' },
    column: { width: '100%', maxWidth: layout.maxWidth, pointerEvents: 'box-none', _web: { pointerEvents: 'none' } },
    solid: { _web: { pointerEvents: 'auto' } },
});
