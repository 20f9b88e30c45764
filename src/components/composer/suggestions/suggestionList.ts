import type { ReactNode } from 'react';
import { ValueSync } from '@/utils/async/loops';
import { Listeners } from '@/utils/listeners';

export interface AutocompleteSuggestion {
    key: string;
    /** The text that replaces the active word. */
    text: string;
    /** The suggestion's row in the list. */
    component: ReactNode;
}

/**
 * Finds the suggestions for a word. The signal aborts when a newer word waits; a fetcher that gives up then returns
 * null. A fetcher that takes long may `show` what it has found so far.
 */
export type SuggestionFetcher = (
    word: string,
    signal: AbortSignal,
    show: (suggestions: AutocompleteSuggestion[]) => void,
) => Promise<AutocompleteSuggestion[] | null>;

interface SuggestionState {
    suggestions: readonly AutocompleteSuggestion[];
    /** The index of the marked suggestion, or -1 if none is marked. */
    selected: number;
    /** They belong to a word that is complete, and say nothing about the next one. */
    isPast?: boolean;
}

export interface SelectionRules {
    /** If true, the mark keeps its index in a new list. If false, it follows its suggestion. */
    clampSelection: boolean;
    autoSelectFirst: boolean;
}

/**
 * Whether the suggestions still fit the word. They do not if its first character has changed: that one decides between
 * commands and files.
 */
export function suit(suggestions: readonly AutocompleteSuggestion[], word: string): boolean {
    return suggestions[0]?.text.charAt(0) === word.charAt(0);
}

export const NO_SUGGESTIONS: SuggestionState = { suggestions: [], selected: -1 };

function selectAnew(held: SuggestionState, next: readonly AutocompleteSuggestion[], rules: SelectionRules): number {
    if (next.length === 0) return -1;
    if (!rules.clampSelection) {
        const key = held.suggestions[held.selected]?.key;
        const place = next.findIndex((suggestion) => suggestion.key === key);
        if (place >= 0) return place;
    }
    const clamped = Math.min(held.selected, next.length - 1);
    return clamped < 0 && rules.autoSelectFirst ? 0 : clamped;
}

/**
 * The suggestions for a word that keeps changing, and which of them is marked. The old list stays until a new one has
 * arrived.
 */
export class SuggestionList {
    private state = NO_SUGGESTIONS;
    private readonly listeners = new Listeners();

    readonly getState = (): SuggestionState => this.state;

    readonly subscribe = this.listeners.subscribe;

    /**
     * Fills the list from a fetcher. Only one fetch runs at a time, and of the words that came meanwhile only the last
     * is fetched.
     */
    follow(fetch: SuggestionFetcher, rules: SelectionRules): { setWord(word: string | null): void; stop(): void } {
        let running: AbortController | undefined;
        let isStopped = false;
        let isPast = false;
        const fetches = new ValueSync<string | null>(async (word) => {
            if (!word) return;
            running = new AbortController();
            const { signal } = running;
            const show = (suggestions: AutocompleteSuggestion[]) => {
                if (isStopped) return;
                this.set({ suggestions, selected: selectAnew(this.state, suggestions, rules), isPast });
            };
            const suggestions = await fetch(word, signal, (early) => signal.aborted || show(early));
            if (suggestions) show(suggestions);
        });
        return {
            setWord: (word) => {
                running?.abort();
                isPast = !word;
                if (isPast && this.state.suggestions.length > 0) this.set({ ...this.state, isPast });
                fetches.setValue(word);
            },
            stop: () => {
                isStopped = true;
                running?.abort();
                fetches.stop();
            },
        };
    }

    move(step: 1 | -1, wrapAround: boolean): void {
        const { suggestions, selected } = this.state;
        const last = suggestions.length - 1;
        if (last < 0) return;
        let next = selected + step;
        if (next < 0) next = wrapAround ? last : 0;
        else if (next > last) next = wrapAround ? 0 : last;
        this.set({ ...this.state, selected: next });
    }

    private set(state: SuggestionState): void {
        this.state = state;
        this.listeners.tell();
    }
}
