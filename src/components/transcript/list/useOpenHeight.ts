import type { FlashListRef } from '@shopify/flash-list';
import { type RefObject, use, useLayoutEffect, useState } from 'react';
import { type OpenHeight, OpenHeightContext } from '@/components/tools/prompts/openHeight';

function connect(store: OpenHeight) {
    let [height, covered] = [0, 0];
    const tell = () => {
        if (height > 0) store.setState(Math.max(0, height - covered));
    };
    return {
        /** In a browser a list on a covered screen has no height. Its last height counts then. */
        resized(to: number): void {
            height = to || height;
            tell();
        },
        setCovered(by: number): void {
            covered = by;
            tell();
        },
        isMeasured: () => height > 0,
    };
}

/**
 * Tells the rows how high the visible part of the list is. `covered` is the height of what lies over the list. Returns
 * the function that takes the list's own height.
 */
export function useOpenHeight<Item>(listRef: RefObject<FlashListRef<Item> | null>, covered: number) {
    const store = use(OpenHeightContext);
    const [{ resized, setCovered, isMeasured }] = useState(() => connect(store));
    useLayoutEffect(() => {
        // The list measures itself before its rows are drawn, but its layout event comes after them.
        if (!isMeasured()) resized(listRef.current?.getWindowSize().height ?? 0);
        setCovered(covered);
    }, [resized, setCovered, isMeasured, listRef, covered]);
    return resized;
}
