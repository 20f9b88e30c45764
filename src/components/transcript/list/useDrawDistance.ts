import { useEffect, useState } from 'react';

const FULL = 250;
const STEP = 50;
const PAUSE_MS = 80;

/**
 * How far beyond the screen the list draws. Not at all until its first rows are to be seen, and then a row or two at a
 * time, so that a finger never waits for rows that nobody sees.
 */
export function useDrawDistance(hasDrawn: boolean): number {
    const [distance, setDistance] = useState(0);
    useEffect(() => {
        if (!hasDrawn || distance >= FULL) return;
        const timer = setTimeout(() => setDistance(distance + STEP), PAUSE_MS);
        return () => clearTimeout(timer);
    }, [hasDrawn, distance]);
    return distance;
}
