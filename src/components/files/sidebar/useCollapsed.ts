/*
 * Remembers which folders are closed, so a tree starts fully open.
 */
import { useState } from 'react';

export interface Collapsed {
    paths: ReadonlySet<string>;
    toggle(path: string): void;
}

/** The closed folders of a tree. */
export function useCollapsed(): Collapsed {
    const [paths, setPaths] = useState<ReadonlySet<string>>(new Set());
    const toggle = (path: string) =>
        setPaths((before) => {
            // React skips an update that returns the same object, so the set is copied, not
            // changed in place.
            const next = new Set(before);
            // `delete` returns false if the path was not in the set, and only then is it added.
            if (!next.delete(path)) next.add(path);
            return next;
        });
    return { paths, toggle };
}
