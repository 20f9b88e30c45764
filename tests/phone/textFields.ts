import type { ViewNode } from './views';

/** How long the phone takes to carry out what the program has asked of it. */
const FRAME_MS = 16;

interface TextField {
    text: string;
    caret: number;
    /** Counts the edits that a person has made. */
    edits: number;
    /** What the program has drawn in the field. */
    drawn: unknown;
}

export interface PlayedTextFields {
    /** React has changed the view tree, in which `findFields` finds the fields. */
    drawn(findFields: () => ViewNode[]): void;
    dispatchCommand(view: ViewNode, name: string, values: unknown[]): void;
    /** Somebody replaces the text of this field, which takes the focus. */
    type(field: ViewNode, text: string): void;
    /** Types these letters behind the text just before this field hears that the program has replaced it. */
    typeOn(field: ViewNode, letters: string): Promise<void>;
}

/**
 * Text fields as Android has them. What the program writes reaches a field one frame later, and only if nobody has
 * typed since the edit that the program knew of. Otherwise the field stays as it is, and reports the new letter behind
 * the old text. When the field takes a text, it reports no more than the new place of its caret.
 */
export function playTextFields(tell: (field: ViewNode, event: string, payload: object) => void): PlayedTextFields {
    const fields = new Map<number, TextField>();
    let focused: number | undefined;
    let isFrameDue = false;
    let typeMeanwhile: ((view: ViewNode) => void) | undefined;

    const fieldOf = ({ tag, props }: ViewNode): TextField => {
        const field = fields.get(tag) ?? { text: String(props.text ?? ''), caret: 0, edits: 0, drawn: props.text };
        fields.set(tag, field);
        return field;
    };
    const moveCaret = (view: ViewNode, field: TextField, caret: number) => {
        if (field.caret === caret) return;
        field.caret = caret;
        if (focused === view.tag) tell(view, 'topSelectionChange', { selection: { start: caret, end: caret } });
    };
    const write = (view: ViewNode, field: TextField, text: string, edits: unknown): boolean => {
        if (text !== field.text) typeMeanwhile?.(view);
        if (Number(edits) < field.edits) return false;
        // The caret keeps its distance from the end.
        const caret = Math.max(0, text.length - (field.text.length - field.caret));
        field.text = text;
        moveCaret(view, field, caret);
        return true;
    };
    const type = (view: ViewNode, text: string) => {
        const field = fieldOf(view);
        focus(view, view.tag);
        field.text = text;
        // An edit counts twice: the view's state counts once, and the event again.
        field.edits += 2;
        tell(view, 'topChange', { text, eventCount: field.edits, target: view.tag });
        moveCaret(view, field, text.length);
    };
    const focus = (view: ViewNode, next: number | undefined) => {
        if (focused === next) return;
        focused = next;
        tell(view, next === undefined ? 'topBlur' : 'topFocus', { target: view.tag });
    };

    return {
        drawn(findFields) {
            if (isFrameDue) return;
            isFrameDue = true;
            setTimeout(() => {
                isFrameDue = false;
                for (const view of findFields()) {
                    const field = fieldOf(view);
                    const { text, mostRecentEventCount } = view.props;
                    if (text === field.drawn) continue;
                    if (write(view, field, String(text ?? ''), mostRecentEventCount)) field.drawn = text;
                }
            }, FRAME_MS);
        },
        dispatchCommand(view, name, [edits, text, start]) {
            setTimeout(() => {
                const field = fieldOf(view);
                if (name === 'focus') focus(view, view.tag);
                if (name === 'blur' && focused === view.tag) focus(view, undefined);
                if (name !== 'setTextAndSelection') return;
                if (typeof text === 'string') write(view, field, text, edits);
                if (Number(start) >= 0 && Number(edits) >= field.edits)
                    moveCaret(view, field, Math.min(Number(start), field.text.length));
            }, FRAME_MS);
        },
        type,
        typeOn: (field, letters) =>
            new Promise((resolve) => {
                typeMeanwhile = (view) => {
                    if (view.tag !== field.tag) return;
                    typeMeanwhile = undefined;
                    for (const letter of letters) type(view, fieldOf(view).text + letter);
                    resolve();
                };
            }),
    };
}
