/** Takes the place of the list's own measuring in a browser: `metro.config.js` sees to that. */

export * from '@shopify/flash-list/dist/recyclerview/utils/measureLayout.web';

/** The list's own version measures through the flip of an inverted list, which then goes blank after a few screens. */
export function measureFirstChildLayout(view: HTMLElement) {
    return { x: view.offsetLeft, y: view.offsetTop, width: view.offsetWidth, height: view.offsetHeight };
}
