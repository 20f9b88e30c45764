import { useEffect, useState } from 'react';

/** How long a button says "Copied". */
export const COPIED_MS = 2_000;

/** `[isOn, turnOn]`: a state that turns itself off after a while, for example for "Copied" on a button. */
export function useBriefly(milliseconds: number): [isOn: boolean, turnOn: () => void] {
    const [since, setSince] = useState<number | null>(null);
    useEffect(() => {
        if (since === null) return;
        const timer = setTimeout(() => setSince(null), milliseconds);
        return () => clearTimeout(timer);
    }, [since, milliseconds]);
    return [since !== null, () => setSince(Date.now())];
}
