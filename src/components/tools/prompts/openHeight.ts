import { createContext } from 'react';
import { createStore, type StoreApi } from 'zustand/vanilla';

/** How much of a list's height nothing covers, neither header nor composer nor keyboard. Null until it is measured. */
export type OpenHeight = StoreApi<number | null>;

export const createOpenHeight = (): OpenHeight => createStore<number | null>(() => null);

/** Between the last row's answers and the edge of what can be seen. */
export const BELOW_ANSWERS = 12;

/** Outside a list nobody measures it. */
export const NOT_MEASURED = createOpenHeight();

/** A store, not the figure: it changes with each line that is typed, and only what asks wants to know. */
export const OpenHeightContext = createContext(NOT_MEASURED);
