import { useEffect, useRef } from 'react';
import type { TextInput } from 'react-native';
import { dialogWindow } from '@/platform/system/dialogWindow';

/** For the field that a dialog opens with. Focused at once, it would get no keyboard: its window is not there yet. */
export function useDialogFocus(takesFocus = true) {
    const field = useRef<TextInput>(null);
    useEffect(() => {
        if (!takesFocus) return;
        const focus = () => field.current?.focus();
        if (dialogWindow.keyboardDelay === 0) return focus();
        let frame = 0;
        const wait = setTimeout(() => {
            frame = requestAnimationFrame(focus);
        }, dialogWindow.keyboardDelay);
        return () => {
            clearTimeout(wait);
            cancelAnimationFrame(frame);
        };
    }, [takesFocus]);
    return field;
}
