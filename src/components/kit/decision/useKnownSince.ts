import { type RefObject, useEffect, useLayoutEffect, useRef } from 'react';
import { DOUBLE_TAP_MS } from '@/utils/input/doubleTap';
import { useInSight } from './useIsNew';

/**
 * The time, by `performance.now()`, from which on a press may be meant for the control. Compare it with the time of the
 * press: a timer would be wrong, because a busy program learns late of a press that came in time.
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
