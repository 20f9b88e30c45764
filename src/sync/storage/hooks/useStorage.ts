import { useStore } from 'zustand';
import { useShallow } from 'zustand/react/shallow';
import { storage } from '../storage';
import type { StorageState } from '../storageState';

/**
 * How views read the store. Each hook renders its view again only when its result has changed. Some hooks return nothing
 * before the sessions are loaded: half a list would look like a whole one.
 */

/**
 * For anything that has no hook of its own. The result counts as unchanged while its fields or entries are the same.
 */
export function useStorage<Value>(selector: (state: StorageState) => Value): Value {
    return useStore(storage, useShallow(selector));
}

/** The one empty list that all hooks return, so that an empty result stays the same object. */
export const EMPTY: readonly never[] = [];

/** Sorts the given list itself, not a copy. */
export const newestFirst = <Item extends { updatedAt: number }>(items: Item[]) =>
    items.sort((first, second) => second.updatedAt - first.updatedAt);
