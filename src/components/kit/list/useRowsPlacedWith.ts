import { useFlashListContext } from '@shopify/flash-list';
import { useLayoutEffect } from 'react';

/**
 * Has the list around a view place its rows together with each new `size` of the view, except for none. Otherwise the
 * list would hear of the new height only a frame later, and the transcript would first grow in the wrong direction.
 */
export function useRowsPlacedWith(size: number | boolean): void {
    const list = useFlashListContext();
    useLayoutEffect(() => {
        if (size) list?.layout();
    }, [size, list]);
}
