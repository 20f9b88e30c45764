import { useEffect, useState } from 'react';
import type { FileEntry } from '@/sync/suggestions/fileEntries';
import { searchFiles } from '@/sync/suggestions/suggestionFile';

const MOST_RESULTS = 100;

/**
 * The files that match a query, or null until the search has ended. When `silence` changes, because the session's
 * computer has stopped or started answering, the search runs again, and an empty result no longer counts.
 */
export function useFileSearch(sessionId: string, query: string, silence: string | null): FileEntry[] | null {
    const [answer, setAnswer] = useState<{ query: string; silence: string | null; files: FileEntry[] }>();
    useEffect(() => {
        const search = new AbortController();
        void searchFiles(sessionId, query, { limit: MOST_RESULTS, signal: search.signal })
            .catch((error) => {
                console.error('Failed to search files:', error);
                return [];
            })
            .then((files) => {
                if (files && !search.signal.aborted) setAnswer({ query, silence, files });
            });
        return () => search.abort();
    }, [sessionId, query, silence]);
    if (answer?.query !== query) return null;
    return answer.files.length > 0 || answer.silence === silence ? answer.files : null;
}
