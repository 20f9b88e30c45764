import type { MultiTextInputHandle } from '@/components/kit/textField/MultiTextInput';

/**
 * A field that was only just mounted may not take the focus yet, or may lose it to the screen that is closing. So the
 * focus is requested three times. The returned function stops that.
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
