import { createContext, type ReactNode, startTransition, use, useEffect, useMemo, useState } from 'react';
import type { SyntaxPriority } from '@/diff/colouring/job';
import type { SyntaxViewport } from '@/diff/colouring/SyntaxViewport';

interface PrioritySource {
    subscribe(listener: () => void): () => void;
    read(): SyntaxPriority;
}

/** Only diffs listen to it: an item without one is not drawn again when it comes into sight. */
export const DiffSyntaxPriority = createContext<PrioritySource>({ subscribe: () => () => {}, read: () => 2 });
/** Switched off, the diffs below stay plain. */
export const DiffSyntaxEnabled = createContext(true);

interface Props {
    viewport: SyntaxViewport;
    itemKey: string;
    /** False for an item that is drawn only to be measured. */
    enabled: boolean;
    children: ReactNode;
}

/** Stands around an item of a list, and tells the diffs in it how urgent their colours are. */
export function DiffSyntaxCell({ viewport, itemKey, enabled, children }: Props) {
    const source = useMemo<PrioritySource>(
        () => ({
            subscribe: (listener) => viewport.subscribe(itemKey, listener),
            read: () => (enabled ? viewport.priority(itemKey) : 0),
        }),
        [viewport, itemKey, enabled],
    );
    return <DiffSyntaxPriority value={source}>{children}</DiffSyntaxPriority>;
}

export function useSyntaxPriority(): SyntaxPriority {
    const { subscribe, read } = use(DiffSyntaxPriority);
    const [priority, setPriority] = useState(read);
    useEffect(() => {
        // It changes under a scrolling finger. Drawn at once, it would pull the list's next rows into that frame.
        const update = () => startTransition(() => setPriority(read()));
        update();
        return subscribe(update);
    }, [subscribe, read]);
    return use(DiffSyntaxEnabled) ? priority : 0;
}
