import { type RefObject, useEffect, useLayoutEffect, useRef } from 'react';
import { DOUBLE_TAP_MS } from '@/utils/input/doubleTap';
import { useInSight } from './useIsNew';

/**
 * From when on a finger may mean the control, as a reading of `performance.now()`. By the clock and not by a timer: a busy
 * program hears late of a press that came in time.
 */
export function useKnownSince(what: string): RefObject<number> {
    const inSight = useInSight(what);
    const since = useRef(Number.POSITIVE_INFINITY);
    // biome-ignore lint/correctness/useExhaustiveDependencies: something else stands there now
    useLayoutEffect(() => {
        since.current = Number.POSITIVE_INFINITY;
    }, [inSight]);
    useEffect(() => {
        if (inSight !== false) since.current = performance.now() + DOUBLE_TAP_MS;
    }, [inSight]);
    return since;
}
