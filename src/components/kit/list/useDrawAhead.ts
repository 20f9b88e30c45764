import { startTransition, useEffect, useState } from 'react';

interface Pace {
    /** The distance to end with, in points beyond the screen. */
    full: number;
    step: number;
    pauseMs: number;
    /** The pause before the first step. By default as long as the others. */
    firstPauseMs?: number;
    /** Lets a step wait for whatever else there is to draw. */
    isPatient?: boolean;
}

/**
 * How far beyond the screen a list draws: nothing until its first rows are visible (`hasDrawn`), and then more step by
 * step, so that a finger never waits for rows that nobody sees. `drawAll` takes the remaining steps at once.
 */
export function useDrawAhead(hasDrawn: boolean, pace: Pace): [distance: number, drawAll: () => void] {
    const { full, step, pauseMs, firstPauseMs = pauseMs, isPatient = false } = pace;
    const [distance, setDistance] = useState(0);
    useEffect(() => {
        if (!hasDrawn || distance >= full) return;
        const grow = () => setDistance(distance + step);
        const timer = setTimeout(
            () => (isPatient ? startTransition(grow) : grow()),
            distance === 0 ? firstPauseMs : pauseMs,
        );
        return () => clearTimeout(timer);
    }, [hasDrawn, distance, full, step, pauseMs, firstPauseMs, isPatient]);
    return [distance, () => setDistance(full)];
}
