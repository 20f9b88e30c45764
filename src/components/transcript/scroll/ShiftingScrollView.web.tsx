import { type CSSProperties, useEffect, useImperativeHandle, useRef } from 'react';
import { ScrollView, type ViewStyle } from 'react-native';
import type { ShiftingScrollViewProps } from './ShiftingScrollView.types';

const apart = {
    // What happens in it lays out nothing around it.
    position: 'absolute',
    inset: 0,
    contain: 'strict',
    // The browser would keep the rows in place too, by the wrong edge.
    overflowAnchor: 'none',
} as ViewStyle;

/**
 * While the list tries out heights its content may be too short for a moment, and the browser would scroll back for
 * good. This strut keeps the length that the content had when its rows were last in place.
 */
const strutStyle: CSSProperties = { position: 'absolute', width: 1, visibility: 'hidden' };

const LINE_HEIGHT = 20;

export function ShiftingScrollView({ ref, shiftRef, style, children, ...props }: ShiftingScrollViewProps) {
    const view = useRef<ScrollView>(null);
    const strut = useRef<HTMLDivElement>(null);

    useImperativeHandle(ref, () => view.current!, []);
    useImperativeHandle(
        shiftRef,
        () => (from, to) => {
            elementOf(view.current).scrollTop += to - from;
            spanContent(strut.current!);
        },
        [],
    );

    useEffect(() => {
        const element = strut.current!;
        const sizes = new ResizeObserver(() => spanContent(element));
        sizes.observe(element.parentElement!);
        return () => sizes.disconnect();
    }, []);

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
    return (
        <ScrollView {...props} ref={view} scrollEventThrottle={1} style={[style, apart]}>
            <div ref={strut} style={strutStyle} />
            {children}
        </ScrollView>
    );
}

function spanContent(strut: HTMLElement): void {
    strut.style.height = `${strut.parentElement!.offsetHeight}px`;
}

const elementOf = (view: ScrollView | null) => view?.getScrollableNode() as HTMLElement;
