import type { Locator } from 'playwright-core';

/** Whether an element, or only these words of it, stands within everything around it that cuts off what is too wide. */
export const isUncut = (of: Locator, words?: string): Promise<boolean> =>
    of.evaluate((element, words) => {
        const range = document.createRange();
        range.selectNodeContents(element);
        if (words) {
            const text = document.createTreeWalker(element, NodeFilter.SHOW_TEXT).nextNode() as Text;
            const start = text.data.lastIndexOf(words);
            range.setStart(text, start);
            range.setEnd(text, start + words.length);
        }
        const { left, right } = (words ? range : element).getBoundingClientRect();
        for (let around = element as Element | null; around; around = around.parentElement) {
            if (getComputedStyle(around).overflowX === 'visible') continue;
            const frame = around.getBoundingClientRect();
            if (left < frame.left - 1 || right > frame.right + 1) return false;
        }
        return true;
    }, words);
