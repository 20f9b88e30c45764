import { useCallback, useState } from 'react';

/** The files that the user wants to see in full. They cannot be folded again. */
export function useExpandedPaths(): [ReadonlySet<string>, (path: string) => void] {
    const [paths, setPaths] = useState<ReadonlySet<string>>(new Set());
    const expand = useCallback((path: string) => setPaths((old) => (old.has(path) ? old : new Set(old).add(path))), []);
    return [paths, expand];
}
