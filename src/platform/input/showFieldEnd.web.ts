/*
 * Scrolls by the full size, which the browser cuts to the furthest position.
 */
import type { ShowFieldEnd } from './showFieldEnd.types';

export const showFieldEnd: ShowFieldEnd = (field) => {
    const box = field as unknown as HTMLTextAreaElement;
    box.scrollTop = box.scrollHeight;
    box.scrollLeft = box.scrollWidth;
};
