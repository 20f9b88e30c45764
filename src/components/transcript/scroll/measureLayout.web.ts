/** In a browser `metro.config.js` puts this module in the place of FlashList's own. */

import * as own from '@shopify/flash-list/dist/recyclerview/utils/measureLayout.web';

export * from '@shopify/flash-list/dist/recyclerview/utils/measureLayout.web';

interface Size {
    width: number;
    height: number;
}
interface Layout extends Size {
    x: number;
    y: number;
}

/**
 * On a covered screen nothing has a size. The last known size counts there, or the list would place all its rows anew.
 */
function createMemory<Measured>() {
    const last = new WeakMap<HTMLElement, Measured>();
    return (view: HTMLElement, measure: () => Measured): Measured => {
        const known = view.offsetParent === null ? last.get(view) : undefined;
        const measured = known ?? measure();
        last.set(view, measured);
        return measured;
    };
}
const sizeOfParent = createMemory<Size>();
const placeOfFirst = createMemory<Layout>();

export const measureParentSize = (view: HTMLElement): Size => sizeOfParent(view, () => own.measureParentSize(view));

/**
 * FlashList's own version includes the transform that flips an inverted list, which then goes blank after a few
 * screens.
 */
export function measureFirstChildLayout(view: HTMLElement): Layout {
    return placeOfFirst(view, () => ({
        x: view.offsetLeft,
        y: view.offsetTop,
        width: view.offsetWidth,
        height: view.offsetHeight,
    }));
}

export function measureItemLayout(item: HTMLElement, known: Layout | undefined): Layout {
    return known && item.offsetParent === null ? { ...known, x: 0, y: 0 } : own.measureItemLayout(item, known);
}
