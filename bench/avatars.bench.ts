/*
 * Times avatar drawing from two sides: every shape function called directly, and shapes and
 * colours picked by id for a whole list. Both figures are medians.
 */
import { angularShapes } from '@/components/kit/avatar/angularShapes';
import { pickColorPair, pickShape, shapePath } from '@/components/kit/avatar/avatarPick';
import { organicShapes } from '@/components/kit/avatar/organicShapes';
import { quarteredShapes } from '@/components/kit/avatar/quarteredShapes';
import { type Measurement, medianMilliseconds } from './measure';

const shapes = [...organicShapes, ...quarteredShapes, ...angularShapes];
/**
 * Computed from the index instead of drawn at random, so that runs compare the same avatars. The
 * index at the end keeps the ids distinct.
 */
const ids = Array.from({ length: 300 }, (_, index) => `c${(index * 7_919_317).toString(36)}session${index}`);

export const measurements: Measurement[] = [
    {
        name: 'every avatar shape drawn for the first time',
        limit: 20,
        unit: 'ms',
        measure: () => medianMilliseconds(() => shapes.map((draw) => draw())),
    },
    {
        name: 'avatars of a list of 300, shapes known',
        limit: 1,
        unit: 'ms',
        measure: () => medianMilliseconds(() => ids.map((id) => [shapePath(pickShape(id)), pickColorPair(id, false)])),
    },
];
