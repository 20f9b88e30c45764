import type { FlashListProps, FlashListRef } from '@shopify/flash-list';
import { useLayoutEffect, useRef, useState } from 'react';
import { useIsTablet } from '@/components/kit/dimensions/useLayoutDimensions';
import { useSetting } from '@/sync/storage/hooks/accountHooks';

interface Place {
    /** Of the row at the list's upper edge. */
    rowKey: string;
    /** How much of it has been scrolled out. */
    offset: number;
}

/** Of each layout of the home. */
const places = new Map<string, Place>();

function readPlace<Row>(list: FlashListRef<Row>): Place | null {
    const offset = list.getAbsoluteLastScrollOffset() - list.getFirstItemOffset();
    // At the very top the banners show, which are no rows. A list that was never laid out is there too, and has no more.
    if (offset <= 0) return null;
    const { data, keyExtractor } = list.props;
    const index = list.getFirstVisibleIndex();
    const row = data?.[index];
    const top = list.getLayout(index)?.y;
    if (row === undefined || top === undefined || !keyExtractor) return null;
    return { rowKey: keyExtractor(row, index), offset: offset - top };
}

/** Turning the phone puts the list into the sidebar, and back. Each is found again where it was left. */
export function useHomePlace<Row>(rows: readonly Row[], keyOf: (row: Row) => string) {
    const list = useRef<FlashListRef<Row>>(null);
    // As it was made: a covered home stays one while the sidebar stands beside it.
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
