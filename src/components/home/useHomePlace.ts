import type { FlashListProps, FlashListRef } from '@shopify/flash-list';
import { useLayoutEffect, useRef, useState } from 'react';
import { useIsTablet } from '@/components/kit/dimensions/useLayoutDimensions';
import { useSetting } from '@/sync/storage/hooks/accountHooks';

interface Place {
    /** The key of the row at the list's upper edge. */
    rowKey: string;
    /** How much of that row has been scrolled out of sight. */
    offset: number;
}

/** The place in each layout of the home. */
const places = new Map<string, Place>();

function readPlace<Row>(list: FlashListRef<Row>): Place | null {
    const offset = list.getAbsoluteLastScrollOffset() - list.getFirstItemOffset();
    // At the very top there is nothing to remember: the banners show there, which are no rows. A list that was never
    // laid out also reports the top.
    if (offset <= 0) return null;
    const { data, keyExtractor } = list.props;
    const index = list.getFirstVisibleIndex();
    const row = data?.[index];
    const top = list.getLayout(index)?.y;
    if (row === undefined || top === undefined || !keyExtractor) return null;
    return { rowKey: keyExtractor(row, index), offset: offset - top };
}

/** Turning the phone moves the list into the sidebar, or back. Each of the two lists opens where it was left. */
export function useHomePlace<Row>(rows: readonly Row[], keyOf: (row: Row) => string) {
    const list = useRef<FlashListRef<Row>>(null);
    // Read only once, since a covered home stays the home while a sidebar is shown beside it.
    const [name] = useState(`${useIsTablet() ? 'sidebar' : 'home'} ${useSetting('sessionListGrouping')}`);
    const [start] = useState((): Partial<FlashListProps<Row>> => {
        const place = places.get(name);
        const index = place ? rows.findIndex((row) => keyOf(row) === place.rowKey) : -1;
        if (!place || index < 0) return {};
        return { initialScrollIndex: index, initialScrollIndexParams: { viewOffset: place.offset } };
    });
    useLayoutEffect(
        () => () => {
            const place = list.current && readPlace(list.current);
            if (place) places.set(name, place);
            else places.delete(name);
        },
        [name],
    );
    return { list, start };
}
