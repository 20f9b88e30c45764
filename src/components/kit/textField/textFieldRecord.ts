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

/** Both texts without the end that they share. */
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
 * A phone's field refuses a text from the program that is older than the field's last letter, and then tells that letter
 * behind the old text. So the record notes which beginning the program has replaced: as long as the field tells texts
 * with the old beginning, they count as texts with the new one. Only the beginning is compared, because a keyboard may
 * still correct the last word.
 */
export class TextFieldRecord {
    private selection: TextSelection = { start: 0, end: 0 };
    private pendingSelection: TextSelection | undefined;
    private mayRefuse = false;
    /** The text that the field has told last, which is not `text` while the field has not taken a replacement. */
    private told = '';
    /** What the program's last text has replaced, until the field shows that it has taken this text. */
    private unconfirmed: ReplacedBeginning[] = [];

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
        this.unconfirmed = [];
    }

    /** What the text is to be after somebody has typed, and the field has told this one. */
    readTyped(told: string): string {
        this.told = told;
        for (const { gone, instead } of this.unconfirmed) {
            // Every text begins with a shorter one such as "": only the caret can confirm that.
            const isTaken = instead.length >= gone.length && told.startsWith(instead);
            const parted = partSyllable(gone, told);
            if (!isTaken && parted.startsWith(gone)) return instead + parted.slice(gone.length);
        }
        this.unconfirmed = [];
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
        if (this.unconfirmed.length > 0 && start === this.told.length) return;
        this.unconfirmed = [];
        if (start === this.selection.start && end === this.selection.end) return;
        this.selection = { start, end };
        listeners.onSelectionChange?.(this.selection);
        listeners.onStateChange?.({ text: this.text, selection: this.selection });
    }

    /** Letters that come before the field has taken the new text stand at the end only if the caret was there. */
    private awaitConfirmation(replacement: string, caret: number): void {
        // A field that took a text of the same length has not told of it, so it may show either.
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
