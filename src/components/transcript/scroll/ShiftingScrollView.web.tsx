import { type CSSProperties, useEffect, useImperativeHandle, useRef } from 'react';
import type { ShiftingScrollViewProps } from './ShiftingScrollView.types';

const LINE_HEIGHT = 20;

/** Of plain elements: a `View` would get a rule in the page's style sheet for every height that the blank room takes. */
export function ShiftingScrollView({ ref, tracker, children, older, newer, beyondRows }: ShiftingScrollViewProps) {
    const view = useRef<HTMLDivElement>(null);

    useImperativeHandle(
        ref,
        () => ({
            shift(from, to) {
                const element = view.current!;
                // Where the content has shrunk, the browser has moved already.
                const isAtEnd = element.scrollTop >= element.scrollHeight - element.clientHeight - 1;
                element.scrollTop = (isAtEnd ? Math.max(from, element.scrollTop) : element.scrollTop) + to - from;
            },
            scrollTo: (top, isAnimated) => view.current?.scrollTo({ top, behavior: isAnimated ? 'smooth' : 'auto' }),
        }),
        [],
    );

    useEffect(() => {
        const element = view.current!;
        const size = new ResizeObserver(() => tracker.resized(element.clientHeight));
        size.observe(element);
        // The wheel knows nothing of the list's standing on its head. Sideways it belongs to code and tables.
        const turnRound = (event: WheelEvent) => {
            if (event.ctrlKey || event.shiftKey || Math.abs(event.deltaY) <= Math.abs(event.deltaX)) return;
            event.preventDefault();
            element.scrollTop -= event.deltaY * (event.deltaMode === WheelEvent.DOM_DELTA_LINE ? LINE_HEIGHT : 1);
        };
        element.addEventListener('wheel', turnRound, { passive: false });
        return () => {
            size.disconnect();
            element.removeEventListener('wheel', turnRound);
        };
    }, [tracker]);

    return (
        <div
            ref={view}
            data-testid="transcript"
            style={frame}
            onScroll={({ currentTarget }) => tracker.scrolled(currentTarget.scrollTop)}
        >
            <div style={{ ...upsideDown, paddingTop: older, paddingBottom: newer }}>{children}</div>
            <div style={upsideDown}>{beyondRows}</div>
        </div>
    );
}

/** Mirrored, not turned: the scroll bar stays at the right. */
const upsideDown: CSSProperties = { transform: 'scaleY(-1)' };

const frame: CSSProperties = {
    ...upsideDown,
    // What happens in it lays out nothing around it.
    position: 'absolute',
    width: '100%',
    height: '100%',
    contain: 'strict',
    overflow: 'hidden auto',
    // The browser would keep the rows in place too, by the wrong edge.
    overflowAnchor: 'none',
    willChange: 'scroll-position',
};
