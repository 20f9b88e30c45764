import { useEffect, useRef } from 'react';

interface Options {
    requiredClicks: number;
    /** In milliseconds. A pause as long as this starts the count anew. */
    resetTimeout?: number;
    onClickCountChange?: (count: number) => void;
}

/** A press handler that acts on the last press of a quick series. */
export function useMultiClick(action: () => void, options: Options): () => void {
    const { requiredClicks, resetTimeout = 2000, onClickCountChange } = options;
    const count = useRef(0);
    const reset = useRef<ReturnType<typeof setTimeout>>(undefined);
    useEffect(() => () => clearTimeout(reset.current), []);
    const setCount = (next: number) => {
        count.current = next;
        onClickCountChange?.(next);
    };
    return () => {
        clearTimeout(reset.current);
        setCount(count.current + 1);
        if (count.current < requiredClicks) {
            reset.current = setTimeout(() => setCount(0), resetTimeout);
            return;
        }
        action();
        setCount(0);
    };
}
