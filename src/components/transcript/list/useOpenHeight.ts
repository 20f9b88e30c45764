import type { FlashListRef } from '@shopify/flash-list';
import { type RefObject, use, useLayoutEffect, useState } from 'react';
import { type OpenHeight, OpenHeightContext } from '@/components/tools/prompts/openHeight';

function connect(store: OpenHeight) {
    let [height, covered] = [0, 0];
    const tell = () => {
        if (height > 0) store.setState(Math.max(0, height - covered));
    };
    return {
        /** Below another screen a browser's list has no height: there the last one counts. */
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

/** Tells the rows how much of the list can be seen. `covered` is what lies over it. The list's size goes to the result. */
export function useOpenHeight<Item>(listRef: RefObject<FlashListRef<Item> | null>, covered: number) {
    const store = use(OpenHeightContext);
    const [{ resized, setCovered, isMeasured }] = useState(() => connect(store));
    useLayoutEffect(() => {
        // The list has measured itself before its rows are drawn; the event comes after them.
        if (!isMeasured()) resized(listRef.current?.getWindowSize().height ?? 0);
        setCovered(covered);
    }, [resized, setCovered, isMeasured, listRef, covered]);
    return resized;
}
