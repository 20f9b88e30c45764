import type { FlashListRef } from '@shopify/flash-list';
import { createRef, useLayoutEffect, useState } from 'react';
import { whenMounted } from '@/platform/screen/whenMounted';
import { carryHeights, setTruePlaces } from '../list/carryHeights';
import type { ListItem } from '../list/listItems';
import { isConfirmedUserMessage } from '../turns/assignTurns';
import type { PlacedRows } from './placedRows';
import { type ScrollShifter, ScrollTracker } from './scrollTracker';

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
    /** How far the list has moved to make up for its rows. */
    let shifted = 0;
    const ways: { offset: number; animated: boolean; before: number }[] = [];
    /** In their order: the last one counts. */
    const go = () => {
        isGoing = false;
        for (const { offset, animated, before } of ways.splice(0)) {
            listRef.current?.scrollToOffset({ offset: offset + shifted - before, animated });
        }
    };
    let isGoing = false;
    const tracker = new ScrollTracker(() => placedRows(listRef.current, facts), {
        drawn: (offset, end) => shiftRef.current?.drawn(offset, end),
        shift: (from, to, end) => {
            shifted += to - from;
            shiftRef.current?.shift(from, to, end);
        },
        scrollTo: (offset, animated) => {
            ways.push({ offset, animated, before: shifted });
            // While it is being drawn the list has let go of its scroll view, and would drop the call. Rows that it
            // measures until then may move the place.
            if (!isGoing) whenMounted(go);
            isGoing = true;
        },
    });
    let listed: readonly ListItem[] = [];
    let heights: ReturnType<typeof carryHeights> = new Map();
    /** The list's data goes through here. */
    const withHeights = (items: readonly ListItem[]) => {
        if (listRef.current && items !== listed) {
            heights = carryHeights(listRef.current, listed, items, tracker.heldRows());
        }
        if (items !== listed) facts.asking = items.flatMap((item, index) => (isAsking(item) ? index : []));
        listed = items;
        return items;
    };
    /** The list asks for it while it makes the row's place. */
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
    /** Before the list places again what it has just drawn. */
    const entriesDrawn = () => {
        const moved = listRef.current ? setTruePlaces(listRef.current) : 0;
        if (moved !== 0) tellList?.(listRef.current!.getAbsoluteLastScrollOffset() + moved);
    };
    const rowsPlaced = () => {
        tracker.rowsPlaced();
        // The event of a shift comes a frame later. Until then the list would draw the rows of another place.
        const { offsetY } = tracker.metrics();
        const believed = listRef.current?.getAbsoluteLastScrollOffset() ?? offsetY;
        if (Math.abs(believed - offsetY) >= 1) tellList?.(offsetY);
    };
    return {
        listRef,
        tracker,
        scrollContext: { tracker, shiftRef, setListListener, isGoing: () => isGoing },
        withHeights,
        overrideItemLayout,
        setRoom,
        entriesDrawn,
        rowsPlaced,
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
    return connected;
}
