import { type Ref, type RefObject, startTransition, useImperativeHandle, useRef, useState } from 'react';
import { type BlurEvent, type GestureResponderEvent, View } from 'react-native';
import { isLeftOver } from '@/components/kit/decision/isLeftOver';
import type { MultiTextInputHandle } from '@/components/kit/textField/MultiTextInput';
import type { KeyPress } from '@/components/kit/textField/textFieldKeys';
import type { TextFieldState } from '@/components/kit/textField/textFieldRecord';
import { hapticsLight } from '@/platform/input/haptics';
import { keepFieldFocus, movesFocusInto } from '@/platform/input/keepFieldFocus';
import { AboveComposer, usePopupRoom } from '../popups/AboveComposer';
import { AgentInputAutocomplete, AUTOCOMPLETE_MAX_HEIGHT } from '../popups/AgentInputAutocomplete';
import { SUGGESTION_ROW_HEIGHT } from './AgentInputSuggestionView';
import { applySuggestion, findActiveWordString } from './activeWord';
import { type SuggestionFetcher, suit } from './suggestionList';
import { useActiveSuggestions } from './useActiveSuggestions';
import { useActiveWord } from './useActiveWord';

/** What the field tells its suggestions. */
export interface SuggestionLayerHandle {
    fieldChanged(state: TextFieldState): void;
    /** Returns whether the list handled the key. */
    keyPressed(press: KeyPress): boolean;
    fieldLeft(blur: BlurEvent): void;
}

interface Props {
    ref: Ref<SuggestionLayerHandle>;
    field: RefObject<MultiTextInputHandle | null>;
    initialText: string;
    prefixes?: readonly string[];
    fetch: SuggestionFetcher;
    inset: number;
    composerHeight: number;
}

/**
 * How much of the composer the list may cover: its margins and the status row, but never the text that is being typed.
 */
const ABOVE_THE_FIELD = 32;

const caretAt = (position: number) => ({ start: position, end: position });

function isLineBreakTyped({ text, selection }: TextFieldState, next: string): boolean {
    return (
        next.length === text.length + 1 && next === `${text.slice(0, selection.start)}\n${text.slice(selection.end)}`
    );
}

/**
 * Offers suggestions for the word at the caret. It follows text and caret by itself, so that typing does not render the
 * rest of the composer.
 */
export function SuggestionLayer({ ref, field, initialText, prefixes, fetch, inset, composerHeight }: Props) {
    const [shown, setShown] = useState<TextFieldState>({ text: initialText, selection: caretAt(initialText.length) });
    // What is rendered may be older than the field. Edits start from this state, since they would otherwise undo the
    // last letters.
    const latest = useRef(shown);
    /** The state for which the user has closed the list. The next letter or movement of the caret opens it again. */
    const [closedFor, setClosedFor] = useState<TextFieldState>();
    const touchedAt = useRef(Number.NEGATIVE_INFINITY);
    /** Where the mark stood before the arrow keys moved it, until the next letter or movement of the caret. */
    const movedFrom = useRef<number>(undefined);
    const list = useRef<View>(null);
    const word = useActiveWord(shown.text, shown.selection, prefixes);
    const [suggestions, selected, moveUp, moveDown] = useActiveSuggestions(word, fetch);
    const { sink, maxHeight } = usePopupRoom(AUTOCOMPLETE_MAX_HEIGHT, composerHeight, ABOVE_THE_FIELD);

    const choose = (index: number, { text, selection }: TextFieldState) => {
        const suggestion = suggestions[index];
        if (!suggestion) return;
        const result = applySuggestion(text, selection, suggestion.text, prefixes);
        field.current?.setTextAndSelection(result.text, caretAt(result.cursorPosition));
        hapticsLight();
    };
    const touch = (index: number, press: GestureResponderEvent) => {
        // After the first tap of a double tap the list may still stand there, or already the one for the chosen word.
        if (isLeftOver(press, touchedAt.current)) return;
        touchedAt.current = performance.now();
        // A screen reader's press may have taken the focus, and the next letters would not reach the field.
        field.current?.focus();
        choose(index, latest.current);
    };
    const wordIn = ({ text, selection }: TextFieldState) => findActiveWordString(text, selection, prefixes);
    const isOffering = (state: TextFieldState) => state !== closedFor && suit(suggestions, wordIn(state) ?? '');
    /**
     * Behind a blank the user may have gone on to other words, as in "Tidy @src too". Enter then ends the line, unless
     * they have just marked another suggestion.
     */
    const isTakenByEnter = (state: TextFieldState) =>
        isOffering(state) && (!wordIn(state)?.includes(' ') || (movedFrom.current ?? selected) !== selected);

    useImperativeHandle(ref, () => ({
        fieldChanged: (state) => {
            const before = latest.current;
            latest.current = state;
            // On a phone, Enter cannot be kept from adding a line break, so it is recognised by that line break.
            const takes = isLineBreakTyped(before, state.text) && isTakenByEnter(before);
            movedFrom.current = undefined;
            if (takes) choose(Math.max(0, selected), before);
            // If neither the old nor the new state has a word to complete, there is nothing to draw.
            else if (!wordIn(before) && !wordIn(state)) return;
            // After a choice this is already the next state.
            const { current } = latest;
            startTransition(() => setShown(current));
        },
        keyPressed: ({ key, shiftKey }) => {
            const state = latest.current;
            if (!isOffering(state)) return false;
            if (key === 'ArrowUp' || key === 'ArrowDown') movedFrom.current ??= selected;
            if (key === 'ArrowUp') moveUp();
            else if (key === 'ArrowDown') moveDown();
            else if (key === 'Tab' && !shiftKey) choose(Math.max(0, selected), state);
            else if (key === 'Escape') setClosedFor(state);
            else return false;
            return true;
        },
        fieldLeft: (blur) => {
            if (wordIn(latest.current) && !movesFocusInto(list.current, blur)) setClosedFor(latest.current);
        },
    }));

    if (suggestions.length === 0 || shown === closedFor) return null;
    return (
        <AboveComposer gap={8 - sink} inset={inset}>
            <View ref={list} {...keepFieldFocus}>
                <AgentInputAutocomplete
                    suggestions={suggestions.map(({ component }) => component)}
                    selectedIndex={selected}
                    itemHeight={SUGGESTION_ROW_HEIGHT}
                    maxHeight={maxHeight}
                    onSelect={touch}
                />
            </View>
        </AboveComposer>
    );
}
