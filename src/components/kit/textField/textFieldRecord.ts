import { partSyllable } from '@/utils/strings/partSyllable';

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

/**
 * What a text field holds, and the order in which its owner hears of it.
 *
 * A phone's field refuses a text from the program that is older than its last letter, and tells that letter behind the old
 * text, which may have been sent long since. So an old text with letters behind it counts as the new one with these
 * letters, until the caret shows that the field has taken it. A keyboard that corrects the last word, or puts a sign in the
 * place of its letters, replaces an end that both texts have.
 */
export class TextFieldRecord {
    private selection: TextSelection = { start: 0, end: 0 };
    private pendingSelection: TextSelection | undefined;
    private mayRefuse = false;
    /** What the field has told last, while it may not have taken a replacement. */
    private told = '';
    private unconfirmed: { old: string; replacement: string } | undefined;

    constructor(private text = '') {}

    getText(): string {
        return this.text;
    }

    /** Where the caret is to go, unless it is there. */
    selectionAtEnd(): TextSelection | undefined {
        const { length } = this.text;
        return this.selection.start === length ? undefined : { start: length, end: length };
    }

    /** The owner has the last word: what the field shows counts, not what was typed. */
    rendered(text: string): void {
        if (text === this.text) return;
        this.awaitConfirmation(text, text.length);
        this.text = text;
    }

    /** Somebody begins to type in a field that may refuse a text, or ends. */
    refusesFromNow(mayRefuse: boolean): void {
        this.mayRefuse = mayRefuse;
        this.unconfirmed = undefined;
    }

    /** What the text is to be after somebody has typed, and the field has told this one. */
    readTyped(told: string): string {
        this.told = told;
        if (!this.unconfirmed) return told;
        const { old, replacement } = this.unconfirmed;
        const isTaken = replacement.length > old.length && told.startsWith(replacement);
        const keepsLast = replacement.endsWith(old.slice(-1));
        const parted = keepsLast ? told : partSyllable(old, told);
        let start = 0;
        while (start < old.length && old[start] === parted[start]) start++;
        const rewritten = old.slice(start);
        if (!isTaken && replacement.endsWith(rewritten)) {
            return replacement.slice(0, replacement.length - rewritten.length) + parted.slice(start);
        }
        this.unconfirmed = undefined;
        return told;
    }

    /** The field tells the new text before the new caret, which counts as standing at the end until then. */
    typed(text: string, listeners: TextFieldListeners): void {
        this.pendingSelection = undefined;
        this.changed(text, { start: text.length, end: text.length }, listeners);
    }

    /** The field can take the selection only once it shows the text. */
    replaced(text: string, selection: TextSelection, listeners: TextFieldListeners): void {
        this.pendingSelection = selection;
        this.awaitConfirmation(text, selection.start);
        this.changed(text, selection, listeners);
    }

    takePendingSelection(): TextSelection | undefined {
        const selection = this.pendingSelection;
        this.pendingSelection = undefined;
        return selection;
    }

    selected({ start, end }: TextSelection, listeners: TextFieldListeners): void {
        if (this.unconfirmed && start === this.told.length) return;
        this.unconfirmed = undefined;
        if (start === this.selection.start && end === this.selection.end) return;
        this.selection = { start, end };
        listeners.onSelectionChange?.(this.selection);
        listeners.onStateChange?.({ text: this.text, selection: this.selection });
    }

    /** The caret tells the two texts apart only where it goes from the end of one to that of another length. */
    private awaitConfirmation(replacement: string, caret: number): void {
        const old = this.unconfirmed ? this.told : this.text;
        const isTelling = this.selection.start === this.text.length && caret === replacement.length;
        this.told = old;
        this.unconfirmed = this.mayRefuse && isTelling && old.length !== caret ? { old, replacement } : undefined;
    }

    private changed(text: string, selection: TextSelection, listeners: TextFieldListeners): void {
        this.text = text;
        this.selection = selection;
        listeners.onChangeText?.(text);
        listeners.onStateChange?.({ text, selection });
        listeners.onSelectionChange?.(selection);
    }
}
