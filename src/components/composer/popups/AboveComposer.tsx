import { type ReactNode, useSyncExternalStore } from 'react';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { useHeaderHeight, useLayoutDimensions } from '@/components/kit/dimensions/useLayoutDimensions';
import { keyboard } from '@/platform/input/keyboard';
import { useSafeArea } from '@/platform/screen/safeArea';
import { COMPOSER_MARGIN } from '../composerMetrics';

const ONE_ROW = 48;
const ENOUGH_ROOM = 240;
const WIDEST_GAP = 12;

interface Props {
    gap: number;
    /** The distance from the left and right edges. */
    inset: number;
    children: ReactNode;
}

/** Holds a popup over the composer's top edge. */
export function AboveComposer({ gap, inset, children }: Props) {
    return (
        <View style={[styles.layer, { marginBottom: COMPOSER_MARGIN + gap, left: inset, right: inset }]}>
            {children}
        </View>
    );
}

/**
 * The room for a popup above the composer. On a phone on its side, or with an open keyboard, little is left below the
 * header. The popup then covers as much of the composer as it may (`sink`), and gets lower than `wanted`.
 */
export function usePopupRoom(wanted: number, composerHeight: number, mayCover: number) {
    const { height } = useLayoutDimensions();
    const { top, bottom } = useSafeArea();
    const keyboardHeight = useSyncExternalStore(keyboard.subscribe, keyboard.height);
    const room = height - top - useHeaderHeight() - WIDEST_GAP - composerHeight - Math.max(bottom, keyboardHeight);
    const sink = Math.max(0, Math.min(ENOUGH_ROOM - room, mayCover));
    return { sink, maxHeight: Math.min(wanted, Math.max(ONE_ROW, room + sink)) };
}

const styles = StyleSheet.create({
    layer: { position: 'absolute', bottom: '100%', zIndex: 1000, pointerEvents: 'auto' },
});
