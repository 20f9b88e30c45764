import { useCallback } from 'react';
import { getSuggestions } from './getSuggestions';
import type { SuggestionFetcher } from './suggestionList';

/** Where the composer of a session gets its suggestions. A chat that has no session yet has none. */
export function useSessionSuggestions(sessionId: string | null | undefined): SuggestionFetcher {
    return useCallback(
        async (word, signal, show) => (sessionId ? getSuggestions(sessionId, word, signal, show) : []),
        [sessionId],
    );
}
