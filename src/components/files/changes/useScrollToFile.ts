import type { FlashListRef } from '@shopify/flash-list';
import { type RefObject, useCallback, useRef } from 'react';
import { whenMounted } from '@/platform/screen/whenMounted';
import type { DiffListItem } from '@/sync/files/changes/diffListItem';
import { useScrollToPath } from './useScrollToPath';

/**
 * Brings a file to the top of the list, or as near to it as the list's end allows. Files above it may grow when their
 * counts arrive, so the file is brought back after each layout, until the user touches the list.
 */
export function useScrollToFile(
    list: RefObject<FlashListRef<DiffListItem> | null>,
    path: string | undefined,
    items: readonly DiffListItem[],
): { hold: () => void; release: () => void } {
    const held = useRef<{ index: number; top: number; bottom: number }>(undefined);
    const scrollToIndex = useCallback(
        async (index: number) => {
            await list.current?.scrollToIndex({ index, animated: true });
            // `scrollToIndex` does not scroll into the list's footer, and files above may have grown on the way.
            const place = list.current?.getLayout(index);
            if (!place) return;
            held.current = { index, top: place.y, bottom: place.y + place.height };
            list.current?.scrollToOffset({ offset: place.y, animated: true, skipFirstItemOffset: false });
        },
        [list],
    );
    useScrollToPath(path, items, scrollToIndex);

    const hold = () => {
        const [view, was] = [list.current, held.current];
        if (!view || !was || items[was.index]?.path !== path) return;
        const place = view.getLayout(was.index);
        if (!place || place.y + place.height === was.bottom) return;
        held.current = { ...was, top: place.y, bottom: place.y + place.height };
        // If the list is far from the file, a keyboard or a scroll bar has taken it there, and it stays.
        const { height } = view.getWindowSize();
        if (Math.abs(was.top - view.getAbsoluteLastScrollOffset()) > 1.5 * height) return;
        // Scrolls after mounting, since only then the phone's scroll view has grown too.
        whenMounted(() => list.current?.scrollToOffset({ offset: place.y, skipFirstItemOffset: false }));
    };
    const release = useCallback(() => {
        held.current = undefined;
    }, []);
    return { hold, release };
}
