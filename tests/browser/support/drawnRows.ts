import type { Page } from 'playwright-core';

/** The part of React's internal record of a view that tells whether the view was drawn again. */
interface Fiber {
    child: Fiber | null;
    sibling: Fiber | null;
    /** The same view before the last change. */
    alternate: Fiber | null;
    flags: number;
    stateNode: unknown;
}

interface Watched {
    drawnRows: Set<Element>;
    /** The single views that were drawn inside the rows. */
    drawnViews: Set<Element | null>;
    __REACT_DEVTOOLS_GLOBAL_HOOK__: unknown;
}

/**
 * Notes which rows React draws: those of a list, and the views with these test ids. Has to be called before the page
 * loads.
 */
export async function watchRows(page: Page, testIds: string[] = []): Promise<void> {
    await page.addInitScript((ids) => {
        const host = globalThis as unknown as Watched;
        host.drawnRows = new Set();
        host.drawnViews = new Set();
        const PERFORMED_WORK = 1;
        // A list positions its rows itself, each by its distance from the top.
        const isRow = (node: unknown): node is HTMLElement =>
            node instanceof HTMLElement &&
            ((node.style.position === 'absolute' && node.style.top !== '') || ids.includes(node.dataset.testid ?? ''));

        const elementOf = (fiber: Fiber | null): Element | null =>
            fiber && (fiber.stateNode instanceof Element ? fiber.stateNode : elementOf(fiber.child));

        const visit = (fiber: Fiber, row: HTMLElement | null): void => {
            const { alternate, child, stateNode } = fiber;
            if (row && (!alternate || fiber.flags & PERFORMED_WORK)) {
                host.drawnRows.add(row);
                host.drawnViews.add(elementOf(fiber));
            }
            // The child is the same object, so React has drawn nothing below.
            if (alternate && alternate.child === child) return;
            const within = isRow(stateNode) ? stateNode : row;
            for (let next = child; next; next = next.sibling) visit(next, within);
        };
        host.__REACT_DEVTOOLS_GLOBAL_HOOK__ = {
            supportsFiber: true,
            inject: () => 1,
            onCommitFiberRoot: (_: number, root: { current: Fiber }) => visit(root.current, null),
            onCommitFiberUnmount: () => {},
            onPostCommitFiberRoot: () => {},
        };
    }, testIds);
}

/** The texts of the rows that were drawn since the last call. */
export function takeDrawnRows(page: Page): Promise<string[]> {
    return page.evaluate(() => {
        const { drawnRows } = globalThis as unknown as Watched;
        const texts = [...drawnRows].map((row) => row.textContent ?? '');
        drawnRows.clear();
        return texts;
    });
}

/** The texts of the single views inside the rows that were drawn since the last call. */
export function takeDrawnViews(page: Page): Promise<string[]> {
    return page.evaluate(() => {
        const { drawnViews } = globalThis as unknown as Watched;
        const texts = [...drawnViews].map((view) => view?.textContent ?? '');
        drawnViews.clear();
        return texts;
    });
}
