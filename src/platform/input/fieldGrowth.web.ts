import type { GrowField } from './fieldGrowth.types';

function fitHeight(box: HTMLTextAreaElement): void {
    // A box that is higher than its text does not tell how high that is.
    box.style.height = '0';
    box.style.height = `${box.scrollHeight}px`;
}

/** For versions of Safari and Firefox that do not know the style by which a field grows. */
function createGrowth(): GrowField {
    // In another width the text has other lines. An observer that changes what it observes is an error of the page,
    // unless it waits for the next frame.
    const sizes = new ResizeObserver((changes) =>
        requestAnimationFrame(() => {
            for (const { target } of changes) fitHeight(target as HTMLTextAreaElement);
        }),
    );
    return (field) => {
        const box = field as unknown;
        if (!(box instanceof HTMLTextAreaElement)) return;
        if (!box.style.height) sizes.observe(box);
        fitHeight(box);
    };
}

const growsByItself = typeof CSS === 'undefined' || CSS.supports('field-sizing', 'content');
export const growField: GrowField = growsByItself ? () => {} : createGrowth();
