/*
 * Gives the phone's side of `RowTraits`: its style traits are empty, so spreading them changes
 * nothing.
 */
import { drawnSpans, MARKERS } from '@/diff/rows/geometry';
import { markFromLeft } from '@/utils/strings/readFromLeft';
import type { RowTraits } from './rowTraits.types';

export const rowTraits: RowTraits = {
    keepBlanks: {},
    shorten: {},
    numberOfLines: 1,
    flat: {},
    skipUnseen: {},
    seeAhead: {},
    column: {},
    ownLayer: {},
    scrollsSideways: (isWide) => isWide,
    fromLeft: markFromLeft,
    // A label replaces the text for a screen reader, so it repeats the whole drawn line after the
    // marker.
    nameChange: ({ type, spans }) =>
        type === 'ctx'
            ? undefined
            : { 'aria-label': drawnSpans(spans).reduce((line, { t }) => line + t, `${MARKERS[type]} `) },
};
