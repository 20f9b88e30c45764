import { createContext } from 'react';
import { createStore, type StoreApi } from 'zustand/vanilla';

/** The height of a list that neither header, composer nor keyboard covers. Null until it is measured. */
export type OpenHeight = StoreApi<number | null>;

export const createOpenHeight = (): OpenHeight => createStore<number | null>(() => null);

/** The space between the answers of the last row and the edge of the visible list. */
export const BELOW_ANSWERS = 12;

/** For views outside a list, where nothing measures the open height. */
export const NOT_MEASURED = createOpenHeight();

/**
 * Provides a store, not the number: the height changes with each line that is typed, and only calls that wait for
 * permission should render again then.
 */
export const OpenHeightContext = createContext(NOT_MEASURED);
