import { useEffect, useState } from 'react';

/** For so long a button says that it has copied. */
export const COPIED_MS = 2_000;

/** `[isOn, turnOn]`: on for a while after it was last turned on, as "Copied" on a button is. */
export function useBriefly(milliseconds: number): [isOn: boolean, turnOn: () => void] {
    const [since, setSince] = useState<number | null>(null);
    useEffect(() => {
        if (since === null) return;
        const timer = setTimeout(() => setSince(null), milliseconds);
        return () => clearTimeout(timer);
    }, [since, milliseconds]);
    return [since !== null, () => setSince(Date.now())];
}
