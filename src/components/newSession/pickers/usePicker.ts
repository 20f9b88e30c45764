/*
 * Keeps at most one picker open and delays an opening until the keyboard is out of the way. The
 * open picker is state, because it is drawn; the waiting one and its subscription are refs,
 * because they change without a render.
 */
import { useFocusEffect } from 'expo-router';
import { useCallback, useRef, useState } from 'react';
import { takeBackButton } from '@/platform/input/backButton';
import { keyboard } from '@/platform/input/keyboard';
import { afterKeyboard } from '@/utils/input/afterKeyboard';
import { cancelPendingPickerOpenState, type PickerKind, resolvePickerToggleAction } from './pickerState';

/** Which picker is open. A picker that the keyboard would cover opens only once the keyboard has gone. */
export function usePicker(blurPrompt: () => void, onOpening: (kind: PickerKind) => void) {
    const [activePicker, setActivePicker] = useState<PickerKind | null>(null);
    const pendingPickerRef = useRef<PickerKind | null>(null);
    const subscriptionRef = useRef<{ remove(): void } | null>(null);
    const close = useCallback(() => {
        cancelPendingPickerOpenState({ pendingPickerRef, subscriptionRef });
        setActivePicker(null);
    }, []);
    // The cleanup closes the picker when the screen loses focus. `close` must keep its identity,
    // since a new one would rerun this effect and shut the picker at once.
    useFocusEffect(useCallback(() => close, [close]));
    useFocusEffect(useCallback(() => (activePicker ? takeBackButton(close) : undefined), [activePicker, close]));

    const toggle = (requestedPicker: PickerKind) => {
        const action = resolvePickerToggleAction({
            activePicker,
            pendingPicker: pendingPickerRef.current,
            requestedPicker,
        });
        // Returning before `close` lets the running wait go on instead of starting it afresh.
        if (action === 'keep-pending') return;
        close();
        if (action === 'close-active') return;
        onOpening(requestedPicker);
        pendingPickerRef.current = requestedPicker;
        const open = () => {
            pendingPickerRef.current = null;
            setActivePicker(requestedPicker);
        };
        subscriptionRef.current = { remove: afterKeyboard(keyboard, open, blurPrompt) };
    };
    return { activePicker, toggle, close };
}
