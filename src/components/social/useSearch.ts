import { useEffect, useState } from 'react';
import { createSearch, type SearchState } from './search';

/** `find` must not change: only the function of the first render is used. */
export function useSearch<Result>(query: string, find: (query: string) => Promise<Result[]>): SearchState<Result> {
    const [state, setState] = useState<SearchState<Result>>({ results: [], isSearching: false });
    const [search] = useState(() => createSearch(find, setState));
    useEffect(() => {
        search.setQuery(query);
        return search.stop;
    }, [search, query]);
    return state;
}
