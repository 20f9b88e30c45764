import { createContext, type ReactNode, use, useCallback, useSyncExternalStore } from 'react';
import type { SyntaxPriority } from '@/diff/colouring/job';
import type { SyntaxViewport } from '@/diff/colouring/SyntaxViewport';

export const DiffSyntaxPriority = createContext<SyntaxPriority>(2);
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
    const subscribe = useCallback((listener: () => void) => viewport.subscribe(itemKey, listener), [viewport, itemKey]);
    const priority = useSyncExternalStore(subscribe, () => (enabled ? viewport.priority(itemKey) : 0));
    return <DiffSyntaxPriority value={priority}>{children}</DiffSyntaxPriority>;
}

export function useSyntaxPriority(): SyntaxPriority {
    const priority = use(DiffSyntaxPriority);
    return use(DiffSyntaxEnabled) ? priority : 0;
}
