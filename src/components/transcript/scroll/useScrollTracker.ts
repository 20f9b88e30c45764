import type { FlashListRef } from '@shopify/flash-list';
import { createRef, useLayoutEffect, useState } from 'react';
import { whenMounted } from '@/platform/screen/whenMounted';
import { carryHeights, setTruePlaces } from '../list/carryHeights';
import type { ListItem } from '../list/listItems';
import { isConfirmedUserMessage } from '../turns/assignTurns';
import type { PlacedRows } from './placedRows';
import { type ScrollShifter, ScrollTracker } from './scrollTracker';
import { WaitingCalls } from './waitingCalls';

const isAsking = (item: ListItem) => item.type === 'message' && item.isAsking;

function placedRows(
    list: FlashListRef<ListItem> | null,
    { covered, asking }: { covered: number; asking: readonly number[] },
): PlacedRows {
    const items = list?.props.data ?? [];
    // Nothing is placed before the list knows its own size.
    const isPlaced = list?.getLayout(items.length - 1) !== undefined;
    return {
        count: isPlaced ? items.length : 0,
        idAt: (index) => items[index]!.id,
        edgeAt: (index) => {
            const { y = 0, height = 0 } = list?.getLayout(index) ?? {};
            return covered + y + height;
        },
        asking: isPlaced ? asking : [],
        ownAt: (index) => {
            const item = items[index]!;
            if (item.type !== 'message' || item.message.kind !== 'user-text') return null;
            return isConfirmedUserMessage(item.message) ? 'heard' : 'sent';
        },
        size: isPlaced ? list.getWindowSize() : { width: 0, height: 0 },
    };
}

function connect() {
    const listRef = createRef<FlashListRef<ListItem>>();
    const shiftRef = createRef<ScrollShifter>();
    /** What the dock covers, and the rows that wait for an answer. */
    const facts: { covered: number; asking: readonly number[] } = { covered: 0, asking: [] };
    const calls = new WaitingCalls(
        (offset, animated) => listRef.current?.scrollToOffset({ offset, animated }),
        whenMounted,
    );
    let isMounted = false;
    const setMounted = () => {
        isMounted = true;
    };
    const tracker = new ScrollTracker(() => placedRows(listRef.current, facts), {
        drawn: (offset, end) => shiftRef.current?.drawn(offset, end),
        shift: (from, to, end) => {
            calls.shift(to - from);
            shiftRef.current?.shift(from, to, end);
            // The phone ignores a shift that reaches the screen together with the scroll view itself.
            if (!isMounted) calls.add(to, false);
        },
        scrollTo: (offset, isAnimated) => calls.add(offset, isAnimated),
    });
    let listed: readonly ListItem[] = [];
    let heights: ReturnType<typeof carryHeights> = new Map();
    /** The list's data passes through this function, so that changed entries keep the heights of their rows. */
    const withHeights = (items: readonly ListItem[]) => {
        if (listRef.current && items !== listed) {
            heights = carryHeights(listRef.current, listed, items, tracker.heldRows());
        }
        if (items !== listed) facts.asking = items.flatMap((item, index) => (isAsking(item) ? index : []));
        listed = items;
        return items;
    };
    /**
     * The list calls this while it makes the place of a row. The row gets the height that `carryHeights` has kept for
     * it.
     */
    const overrideItemLayout = (_: object, item: ListItem, index: number) => {
        const height = heights.get(index);
        if (!height || listed[index] !== item) return;
        Object.assign(listRef.current!.getLayout(index)!, height);
        heights.delete(index);
    };
    const setRoom = (belowRows: number, beyondRows: number, belowHeader: number) => {
        facts.covered = belowRows;
        tracker.setBeyondRows(beyondRows, belowHeader);
    };
    let tellList: ((offset: number) => void) | undefined;
    const setListListener = (listener: typeof tellList) => {
        tellList = listener;
    };
    /** Runs after the list has drawn its entries, and before it places them again. */
    const entriesDrawn = () => {
        const moved = listRef.current ? setTruePlaces(listRef.current) : 0;
        if (moved !== 0) tellList?.(listRef.current!.getAbsoluteLastScrollOffset() + moved);
    };
    const rowsPlaced = () => {
        tracker.rowsPlaced();
        // The scroll event of a shift comes a frame later. Until then the list would draw the rows for its old offset.
        const { offsetY } = tracker.metrics();
        const believed = listRef.current?.getAbsoluteLastScrollOffset() ?? offsetY;
        if (Math.abs(believed - offsetY) >= 1) tellList?.(offsetY);
    };
    return {
        listRef,
        tracker,
        scrollContext: { tracker, shiftRef, setListListener, isGoing: calls.areThere },
        withHeights,
        overrideItemLayout,
        setRoom,
        entriesDrawn,
        rowsPlaced,
        setMounted,
    };
}

/** A tracker, and the refs by which it reaches the list and its scroll view. */
export function useScrollTracker(belowRows: number, beyondRows: number, belowHeader: number) {
    const [connected] = useState(connect);
    useLayoutEffect(
        () => connected.setRoom(belowRows, beyondRows, belowHeader),
        [connected, belowRows, beyondRows, belowHeader],
    );
    useLayoutEffect(connected.entriesDrawn);
    useLayoutEffect(() => whenMounted(connected.setMounted), [connected]);
    return connected;
}
