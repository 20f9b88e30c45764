import { createContext, type ReactNode, startTransition, use, useEffect, useMemo, useState } from 'react';
import type { SyntaxPriority } from '@/diff/colouring/job';
import type { SyntaxViewport } from '@/diff/colouring/SyntaxViewport';

interface PrioritySource {
    subscribe(listener: () => void): () => void;
    read(): SyntaxPriority;
}

/**
 * The context's value never changes with the priority: only diffs subscribe to it, so an item without a diff is not
 * drawn again when it comes into sight.
 */
export const DiffSyntaxPriority = createContext<PrioritySource>({ subscribe: () => () => {}, read: () => 2 });
/** False keeps the diffs below without colours. */
export const DiffSyntaxEnabled = createContext(true);

interface Props {
    viewport: SyntaxViewport;
    itemKey: string;
    /** False for an item that is drawn only to be measured. */
    enabled: boolean;
    children: ReactNode;
}

/** Wraps an item of a list, and tells the diffs in it how urgent their colours are. */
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
        // The priority changes while a finger scrolls. Without a transition the list's next rows would have to be drawn
        // in the same frame.
        const update = () => startTransition(() => setPriority(read()));
        update();
        return subscribe(update);
    }, [subscribe, read]);
    return use(DiffSyntaxEnabled) ? priority : 0;
}
