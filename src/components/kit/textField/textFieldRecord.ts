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

interface ReplacedBeginning {
    gone: string;
    instead: string;
}

/** How the beginning of a text was replaced: both texts without the end that they share. */
function replacedBeginning(old: string, replacement: string): ReplacedBeginning {
    let shared = 0;
    while (shared < Math.min(old.length, replacement.length) && old.at(-1 - shared) === replacement.at(-1 - shared)) {
        shared++;
    }
    return { gone: old.slice(0, old.length - shared), instead: replacement.slice(0, replacement.length - shared) };
}

/**
 * What a text field holds, and the order in which its owner hears of it.
 *
 * A phone's field refuses a text from the program if the user has typed a letter that the program had not heard of. It
 * then reports its old text with that letter. So the record notes which beginning the program has replaced: as long as
 * the field reports texts with the old beginning, they are read as texts with the new one. Only the beginning is
 * compared, because a keyboard may still correct the last word.
 */
export class TextFieldRecord {
    private selection: TextSelection = { start: 0, end: 0 };
    private pendingSelection: TextSelection | undefined;
    private mayRefuse = false;
    /** The text that the field reported last. It differs from `text` while the field has not taken a replacement. */
    private told = '';
    /** What the program's last text has replaced, until the field shows that it has taken this text. */
    private unconfirmed: ReplacedBeginning[] = [];

    constructor(private text = '') {}

    getText(): string {
        return this.text;
    }

    /** The selection with the caret at the end. Undefined if the caret is there already. */
    selectionAtEnd(): TextSelection | undefined {
        const { length } = this.text;
        return this.selection.start === length ? undefined : { start: length, end: length };
    }

    /** The owner has rendered this text. It counts even if something else was typed. */
    rendered(text: string): void {
        if (text === this.text) return;
        this.awaitConfirmation(text, text.length);
        this.text = text;
    }

    /** Called when a field gets the focus, with whether it may refuse texts, and with false when it loses the focus. */
    refusesFromNow(mayRefuse: boolean): void {
        this.mayRefuse = mayRefuse;
        this.unconfirmed = [];
    }

    /** Returns what the text should be after the user has typed and the field has reported `told`. */
    readTyped(told: string): string {
        this.told = told;
        for (const { gone, instead } of this.unconfirmed) {
            // A text that begins with `instead` shows that the field has taken the replacement, unless the replacement
            // is the shorter one: every text begins with "". Only the caret can confirm that one.
            const isTaken = instead.length >= gone.length && told.startsWith(instead);
            const parted = partSyllable(gone, told);
            if (!isTaken && parted.startsWith(gone)) return instead + parted.slice(gone.length);
        }
        this.unconfirmed = [];
        return told;
    }

    /** A phone's field reports a new text before the new caret. Until then the caret counts as standing at the end. */
    typed(text: string, listeners: TextFieldListeners, caret = text.length): void {
        this.pendingSelection = undefined;
        this.changed(text, { start: caret, end: caret }, listeners);
    }

    /** Keeps the selection for `takePendingSelection`: the field can take it only once it shows the text. */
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
        if (this.unconfirmed.length > 0 && start === this.told.length) return;
        this.unconfirmed = [];
        if (start === this.selection.start && end === this.selection.end) return;
        this.selection = { start, end };
        listeners.onSelectionChange?.(this.selection);
        listeners.onStateChange?.({ text: this.text, selection: this.selection });
    }

    /**
     * Letters that are typed before the field takes the replacement are at the end only if the caret was there. Only
     * then can they be told from the old text, so otherwise nothing is awaited.
     */
    private awaitConfirmation(replacement: string, caret: number): void {
        // The field does not report that it took a text of the same length, so it may show the old one or the new one.
        const shown = this.unconfirmed.length > 0 ? [this.told, this.text] : [this.text];
        const isTypingAtEnd = this.selection.start === this.text.length && caret === replacement.length;
        this.told = shown[0]!;
        this.unconfirmed =
            this.mayRefuse && isTypingAtEnd ? shown.map((old) => replacedBeginning(old, replacement)) : [];
    }

    private changed(text: string, selection: TextSelection, listeners: TextFieldListeners): void {
        this.text = text;
        this.selection = selection;
        listeners.onChangeText?.(text);
        listeners.onStateChange?.({ text, selection });
        listeners.onSelectionChange?.(selection);
    }
}
