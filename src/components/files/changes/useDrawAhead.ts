import { startTransition, useEffect, useState } from 'react';

const DRAW_AHEAD = 800;
/** A few headers. The list draws twice its distance below while it stands at its top. */
const STEP = 100;
const FIRST_STEP_MS = 600;
const STEP_MS = 100;

/** How far beyond the screen the list draws. It grows by steps, so that the first tap waits for no file out of sight. */
export function useDrawAhead(isLaidOut: boolean): [distance: number, drawAll: () => void] {
    const [distance, setDistance] = useState(0);
    useEffect(() => {
        if (!isLaidOut || distance >= DRAW_AHEAD) return;
        const grow = () => startTransition(() => setDistance(distance + STEP));
        const timer = setTimeout(grow, distance === 0 ? FIRST_STEP_MS : STEP_MS);
        return () => clearTimeout(timer);
    }, [isLaidOut, distance]);
    return [distance, () => setDistance(DRAW_AHEAD)];
}
