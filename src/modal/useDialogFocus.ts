import { useEffect, useRef } from 'react';
import type { TextInput } from 'react-native';
import { dialogWindow } from '@/platform/system/dialogWindow';

/**
 * Gives the ref for the field that has the focus when a dialog opens. The focus comes with a delay on the phone: before
 * the dialog's window is there, the field would get no keyboard.
 */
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
