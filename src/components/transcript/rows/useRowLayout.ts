/*
 * Makes one `RowLayout` for the life of a component and ties it to a scroll view that is mounted
 * later.
 */
import { createRef, useLayoutEffect, useState } from 'react';
import { useLayoutDimensions } from '@/components/kit/dimensions/useLayoutDimensions';
import type { Scroller } from '../scroll/scrollTracker';
import { RowLayout } from './rowLayout';

/**
 * The ref is read at each call, so the layout can exist before its scroll view; until then its
 * calls do nothing.
 */
function connect(screenHeight: number) {
    const scrollerRef = createRef<Scroller>();
    const scroller: Scroller = {
        shift: (from, to) => scrollerRef.current?.shift(from, to),
        scrollTo: (offset, isAnimated) => scrollerRef.current?.scrollTo(offset, isAnimated),
    };
    return { layout: new RowLayout(scroller, screenHeight), scrollerRef };
}

/** A layout, and the ref by which it reaches its scroll view. */
export function useRowLayout(beyondRows: number) {
    const { height } = useLayoutDimensions();
    const [connected] = useState(() => connect(height));
    useLayoutEffect(() => connected.layout.tracker.setBeyondRows(beyondRows), [connected, beyondRows]);
    return connected;
}
