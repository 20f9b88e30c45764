import { useEffect, useState } from 'react';

/**
 * Whether the value has stayed the same for this long. The time begins with the first render, and again with each
 * change.
 */
export function useHasLasted(value: string | boolean, milliseconds: number): boolean {
    // Holds the value itself, so that a new value does not count as settled for even a single render.
    const [settled, setSettled] = useState<string | boolean>();
    useEffect(() => {
        const timer = setTimeout(() => setSettled(value), milliseconds);
        return () => {
            clearTimeout(timer);
            setSettled(undefined);
        };
    }, [value, milliseconds]);
    return settled === value;
}
