import { useEffect, useState } from 'react';

/** How long a list may take to load before the screen says why it is missing. */
export const LIST_LATE_MS = 10_000;

/** Whether the view has been mounted for this long. With `atOnce` this is true from the first rendering on. */
export function useHasElapsed(milliseconds: number, atOnce = false): boolean {
    const [hasElapsed, setElapsed] = useState(atOnce);
    useEffect(() => {
        const timer = setTimeout(() => setElapsed(true), milliseconds);
        return () => clearTimeout(timer);
    }, [milliseconds]);
    return hasElapsed;
}
