import { useEffect, useState } from 'react';

/** A list that the app has been asking for so long is missing for a reason that should be told. */
export const LIST_LATE_MS = 10_000;

/** Whether the view has been there for so long. With `atOnce` it has from its first drawing on. */
export function useHasElapsed(milliseconds: number, atOnce = false): boolean {
    const [hasElapsed, setElapsed] = useState(atOnce);
    useEffect(() => {
        const timer = setTimeout(() => setElapsed(true), milliseconds);
        return () => clearTimeout(timer);
    }, [milliseconds]);
    return hasElapsed;
}
