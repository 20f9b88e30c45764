import { useEffect, useState } from 'react';

/** Whether the value has stayed the same for so long. It counts anew with each change, and from the first drawing on. */
export function useHasLasted(value: string | boolean, milliseconds: number): boolean {
    // With the value itself, so that not even one drawing takes a new one for the old.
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
