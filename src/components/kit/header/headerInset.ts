import { createContext, use } from 'react';
import { layout } from '../dimensions/layout';
import { useLayoutDimensions } from '../dimensions/useLayoutDimensions';

/** How much of the window's left edge is taken by controls that lie over every header. */
export const HeaderInsetContext = createContext(0);

/**
 * How much a header keeps free at its left, beside its own margin. In a wide window the header stands in the middle,
 * and the free space beside it may be enough.
 */
export function useHeaderInset(): number {
    const inset = use(HeaderInsetContext);
    const { width } = useLayoutDimensions();
    return Math.max(0, inset - Math.max(0, width - layout.headerMaxWidth) / 2);
}
