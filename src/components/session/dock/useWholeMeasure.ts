import { useCallback, useState } from 'react';

/**
 * A measured length, rounded up. Fractions that change back and forth would otherwise cause one layout after another.
 */
export function useWholeMeasure(): [length: number, measure: (length: number) => void] {
    const [length, setLength] = useState(0);
    return [length, useCallback((measured) => setLength(Math.ceil(measured)), [])];
}
