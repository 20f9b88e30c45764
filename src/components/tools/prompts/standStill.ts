import { createContext, use, useLayoutEffect } from 'react';

/** Keeps the row where it stands, until the function that it gives is called. */
export type StandStill = () => () => void;

export const StandStillContext = createContext<StandStill | null>(null);

/** A list that follows what comes would carry a request away from the finger that is about to answer it. */
export function useStandStill(isWaiting: boolean): void {
    const standStill = use(StandStillContext);
    useLayoutEffect(() => (isWaiting ? standStill?.() : undefined), [standStill, isWaiting]);
}
