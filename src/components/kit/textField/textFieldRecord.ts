/** Positions count as the platform's fields count them, in UTF-16 units. */
export interface TextSelection {
    start: number;
    end: number;
}

export interface TextFieldState {
    text: string;
    selection: TextSelection;
}

export interface TextFieldListeners {
    onChangeText?: (text: string) => void;
    onStateChange?: (state: TextFieldState) => void;
    onSelectionChange?: (selection: TextSelection) => void;
}

/** What a text field holds, and the order in which its owner hears of it. */
export class TextFieldRecord {
    private selection: TextSelection = { start: 0, end: 0 };
    private pendingSelection: TextSelection | undefined;

    constructor(private text = '') {}

    getText(): string {
        return this.text;
    }

    /** The owner has the last word: what the field shows counts, not what was typed. */
    rendered(text: string): void {
        this.text = text;
    }

    /** The field tells the new text before the new caret, which counts as standing at the end until then. */
    typed(text: string, listeners: TextFieldListeners): void {
        this.changed(text, { start: text.length, end: text.length }, listeners);
    }

    /** The field can take the selection only once it shows the text. */
    replaced(text: string, selection: TextSelection, listeners: TextFieldListeners): void {
        this.pendingSelection = selection;
        this.changed(text, selection, listeners);
    }

    takePendingSelection(): TextSelection | undefined {
        const selection = this.pendingSelection;
        this.pendingSelection = undefined;
        return selection;
    }

    selected({ start, end }: TextSelection, listeners: TextFieldListeners): void {
        if (start === this.selection.start && end === this.selection.end) return;
        this.selection = { start, end };
        listeners.onSelectionChange?.(this.selection);
        listeners.onStateChange?.({ text: this.text, selection: this.selection });
    }

    private changed(text: string, selection: TextSelection, listeners: TextFieldListeners): void {
        this.text = text;
        this.selection = selection;
        listeners.onChangeText?.(text);
        listeners.onStateChange?.({ text, selection });
        listeners.onSelectionChange?.(selection);
    }
}
