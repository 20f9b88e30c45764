import { startTransition, useEffect, useEffectEvent, useRef } from 'react';
import type { ChatListSurroundings } from '../chatListProps';
import { liesUnderHeader, showsDock } from './scrollSignals';
import type { ScrollTracker } from './scrollTracker';

const AT_REST = { hasBackdrop: false, hasDock: true };

/** Tells the header and the dock, which lie over the list, when they should change. Scrolling alone renders nothing. */
export function useOverlaySignals(tracker: ScrollTracker, surroundings: ChatListSurroundings): void {
    const { headerOverlayHeight = 0, topContentInset = 0 } = surroundings;
    const { onHeaderBackdropVisibilityChange: onBackdrop, onBottomDockVisibilityChange: onDock } = surroundings;
    const told = useRef(AT_REST);

    const tell = useEffectEvent((next: typeof AT_REST) => {
        const before = told.current;
        told.current = next;
        if (next.hasBackdrop === before.hasBackdrop && next.hasDock === before.hasDock) return;
        // The finger is moving: what the header and the dock draw must not hold up a frame.
        startTransition(() => {
            if (next.hasBackdrop !== before.hasBackdrop) onBackdrop?.(next.hasBackdrop);
            if (next.hasDock !== before.hasDock) onDock?.(next.hasDock);
        });
    });
    const hasBackdropListener = onBackdrop !== undefined;
    const hasDockListener = onDock !== undefined;

    useEffect(() => {
        const update = () => {
            const metrics = tracker.metrics();
            tell({
                hasBackdrop: hasBackdropListener && liesUnderHeader(metrics, headerOverlayHeight, topContentInset),
                hasDock: !hasDockListener || showsDock(metrics.offsetY, told.current.hasDock),
            });
        };
        update();
        return tracker.subscribe(update);
    }, [tracker, hasBackdropListener, hasDockListener, headerOverlayHeight, topContentInset]);
    useEffect(() => () => tell(AT_REST), []);
}
