import { useEffect, useRef, useState, useSyncExternalStore } from 'react';
import { NO_SUGGESTIONS, type SelectionRules, type SuggestionFetcher, SuggestionList, suit } from './suggestionList';

/**
 * The suggestions, the index of the marked one, and functions that move the mark up and down. Without a word there are
 * no suggestions.
 */
export function useActiveSuggestions(
    word: string | null,
    fetch: SuggestionFetcher,
    options?: Partial<SelectionRules & { wrapAround: boolean }>,
) {
    const { clampSelection = true, autoSelectFirst = true, wrapAround = true } = options ?? {};
    const [list] = useState(() => new SuggestionList());
    const held = useSyncExternalStore(list.subscribe, list.getState);
    const source = useRef<ReturnType<SuggestionList['follow']>>(undefined);

    useEffect(() => {
        source.current = list.follow(fetch, { clampSelection, autoSelectFirst });
        return source.current.stop;
    }, [list, fetch, clampSelection, autoSelectFirst]);
    // biome-ignore lint/correctness/useExhaustiveDependencies: a new source must hear of the word too
    useEffect(() => source.current?.setWord(word), [word, fetch, clampSelection, autoSelectFirst]);

    const { suggestions, selected } = word && !held.isPast && suit(held.suggestions, word) ? held : NO_SUGGESTIONS;
    return [suggestions, selected, () => list.move(-1, wrapAround), () => list.move(1, wrapAround)] as const;
}
