import { createContext } from 'react';

/**
 * Calls `onMove` whenever the place where a control stands has moved without the user's doing. Returns the function
 * that unsubscribes.
 */
export type Ground = (onMove: () => void) => () => void;

/**
 * Provided around controls that may move by themselves: those in rows of a scrolling list, and those that stand above
 * something that comes and goes. Null elsewhere, where a control moves only together with the whole screen.
 */
export const GroundContext = createContext<Ground | null>(null);
