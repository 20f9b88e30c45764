import { useEffect, useState } from 'react';
import type { FileEntry } from '@/sync/suggestions/fileEntries';
import { searchFiles } from '@/sync/suggestions/suggestionFile';

const MOST_RESULTS = 100;

/** Null until this query has its answer. */
export function useFileSearch(sessionId: string, query: string): FileEntry[] | null {
    const [answer, setAnswer] = useState<{ query: string; files: FileEntry[] }>();
    useEffect(() => {
        const search = new AbortController();
        void searchFiles(sessionId, query, { limit: MOST_RESULTS, signal: search.signal })
            .catch((error) => {
                console.error('Failed to search files:', error);
                return [];
            })
            .then((files) => {
                if (files && !search.signal.aborted) setAnswer({ query, files });
            });
        return () => search.abort();
    }, [sessionId, query]);
    return answer?.query === query ? answer.files : null;
}
