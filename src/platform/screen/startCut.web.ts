import { createElement } from 'react';
import type { StartCut } from './startCut.types';

/**
 * A browser knows no `ellipsizeMode` and can only cut off the end of a line. So the line runs from right to left, and
 * the text in it, with its leading dots and slashes, from left to right. What is copied is the text alone.
 */
export const startCut: StartCut = {
    style: { writingDirection: 'rtl', textAlign: 'left' },
    line: (text) => createElement('bdi', { dir: 'ltr' }, text),
};
