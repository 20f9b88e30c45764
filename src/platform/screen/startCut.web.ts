import { createElement } from 'react';
import { FROM_THE_RIGHT } from '@/utils/strings/readFromLeft';
import type { StartCut } from './startCut.types';

/**
 * Several folders with Arabic or Hebrew names would stand from right to left, and lose the last of them. So each piece is
 * a text of its own.
 */
const folderByFolder = (path: string) =>
    FROM_THE_RIGHT.test(path)
        ? path.split(/([/\\])/).map((piece) => createElement('bdi', { dir: 'ltr' }, piece))
        : [path];

/**
 * A browser knows no `ellipsizeMode` and can only cut off the end of a line. So the line runs from right to left, and
 * the text in it, with its leading dots and slashes, from left to right. What is copied is the text alone.
 */
export const startCut: StartCut = {
    style: { writingDirection: 'rtl', textAlign: 'left' },
    line: (text) => createElement('bdi', { dir: 'ltr' }, ...folderByFolder(text)),
};
