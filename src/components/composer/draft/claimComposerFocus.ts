import type { MultiTextInputHandle } from '@/components/kit/textField/MultiTextInput';

/**
 * A field that has only just been drawn may not take the focus yet, or lose it to the screen that leaves: so it is asked
 * three times. Returns the function that ends the asking.
 */
export function claimComposerFocus(
    field: { readonly current: MultiTextInputHandle | null },
    { caretToEnd = false } = {},
): () => void {
    if (caretToEnd && field.current) {
        const text = field.current.getText();
        field.current.setTextAndSelection(text, { start: text.length, end: text.length });
    }
    const focus = () => field.current?.focus();
    focus();
    const frame = requestAnimationFrame(focus);
    const timer = setTimeout(focus, 50);
    return () => {
        cancelAnimationFrame(frame);
        clearTimeout(timer);
    };
}
