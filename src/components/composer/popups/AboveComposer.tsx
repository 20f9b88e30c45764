import { type ReactNode, useSyncExternalStore } from 'react';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { useHeaderHeight, useLayoutDimensions } from '@/components/kit/useLayoutDimensions';
import { keyboard } from '@/platform/keyboard';
import { useSafeArea } from '@/platform/safeArea';
import { COMPOSER_MARGIN } from '../composerMetrics';

/** Two rows, even where they must cover the header. */
const LEAST_ROOM = 96;
const WIDEST_GAP = 12;

interface Props {
    gap: number;
    /** From both sides. */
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

/** How high a popup may be between composer and header: a phone on its side, or a keyboard, leaves less than it wants. */
export function usePopupHeight(wanted: number, composerHeight: number): number {
    const { height } = useLayoutDimensions();
    const { top, bottom } = useSafeArea();
    const keyboardHeight = useSyncExternalStore(keyboard.subscribe, keyboard.height);
    const room = height - top - useHeaderHeight() - WIDEST_GAP - composerHeight - Math.max(bottom, keyboardHeight);
    return Math.min(wanted, Math.max(LEAST_ROOM, room));
}

const styles = StyleSheet.create({ layer: { position: 'absolute', bottom: '100%', zIndex: 1000 } });
