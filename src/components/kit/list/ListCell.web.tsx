import { type CSSProperties, type ReactNode, type RefObject, useLayoutEffect } from 'react';

type LayoutListener = (event: { nativeEvent: { layout: { width: number; height: number } } }) => void;

interface Props {
    index: number;
    ref: RefObject<HTMLDivElement | null>;
    style: { top: number; left: number; width?: number; transform?: unknown };
    onLayout: LayoutListener;
    children: ReactNode;
}

const listeners = new WeakMap<Element, LayoutListener>();
const sizes = new ResizeObserver((entries) => {
    for (const { target, contentRect } of entries) {
        // Rows on a covered screen have no size. That says nothing about their height.
        if (contentRect.width > 0) listeners.get(target)?.({ nativeEvent: { layout: contentRect } });
    }
});

const column: CSSProperties = {
    position: 'absolute',
    display: 'flex',
    flexDirection: 'column',
    zIndex: 0,
    contain: 'layout style',
};

/**
 * The element that a FlashList of one column, upright or inverted, puts round each row. The list renders all of them
 * again whenever a row is added or grows. A `View` would each time work out its styles, and force a layout to learn its
 * size.
 */
export function ListCell({ index, ref, style: { top, left, width, transform }, onLayout, children }: Props) {
    useLayoutEffect(() => {
        listeners.set(ref.current!, onLayout);
    }, [ref, onLayout]);
    useLayoutEffect(() => {
        const element = ref.current!;
        // In the page the rows stand in the order in which they were first drawn. With this, Tab and a screen reader take
        // them by their `readingOrder`.
        element.parentElement!.style.setProperty('reading-flow', 'source-order');
        sizes.observe(element);
        return () => sizes.unobserve(element);
    }, [ref]);
    const place: CSSProperties = {
        top,
        left,
        width,
        transform: transform ? 'scaleY(-1)' : undefined,
        readingOrder: String(transform ? -index : index),
    };
    return (
        <div ref={ref} style={{ ...column, ...place }}>
            {children}
        </div>
    );
}
