import { useEffect, useImperativeHandle, useRef } from 'react';
import { ScrollView, type ViewStyle } from 'react-native';
import type { ShiftingScrollViewProps } from './ShiftingScrollView.types';

/** The browser would keep the rows in place too, by the wrong edge. */
const unanchored = { overflowAnchor: 'none' } as ViewStyle;

const LINE_HEIGHT = 20;

export function ShiftingScrollView({ ref, shiftRef, style, ...props }: ShiftingScrollViewProps) {
    const view = useRef<ScrollView>(null);

    useImperativeHandle(ref, () => {
        const scrollView = view.current!;
        const { scrollTo } = scrollView;
        // Only the list's own corrections come without `x`.
        scrollView.scrollTo = (to) => {
            if (typeof to === 'object' && to.x !== undefined) scrollTo(to);
        };
        return scrollView;
    }, []);

    useImperativeHandle(
        shiftRef,
        () => (from, to) => {
            const element = elementOf(view.current);
            // Where the content has shrunk, the browser has moved already.
            const isAtEnd = element.scrollTop >= element.scrollHeight - element.clientHeight - 1;
            element.scrollTop = (isAtEnd ? Math.max(from, element.scrollTop) : element.scrollTop) + to - from;
        },
        [],
    );

    useEffect(() => {
        const element = elementOf(view.current);
        // The list stands on its head, and the wheel knows nothing of it. Sideways it belongs to code and tables.
        const turnRound = (event: WheelEvent) => {
            if (event.ctrlKey || event.shiftKey || Math.abs(event.deltaY) <= Math.abs(event.deltaX)) return;
            event.preventDefault();
            element.scrollTop -= event.deltaY * (event.deltaMode === WheelEvent.DOM_DELTA_LINE ? LINE_HEIGHT : 1);
        };
        element.addEventListener('wheel', turnRound, { passive: false });
        return () => element.removeEventListener('wheel', turnRound);
    }, []);

    // A browser tells of scrolling once in a frame anyway. Throttled again, a last event would come 100 ms late.
    return <ScrollView {...props} ref={view} scrollEventThrottle={1} style={[style, unanchored]} />;
}

const elementOf = (view: ScrollView | null) => view?.getScrollableNode() as HTMLElement;
