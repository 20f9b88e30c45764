import { useCallback, useState } from 'react';

/** A measured length, rounded up: fractions that come and go would lay the screen out again and again. */
export function useWholeMeasure(): [length: number, measure: (length: number) => void] {
    const [length, setLength] = useState(0);
    return [length, useCallback((measured) => setLength(Math.ceil(measured)), [])];
}
