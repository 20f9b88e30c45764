import { useStore } from 'zustand';
import { useShallow } from 'zustand/react/shallow';
import { storage } from '../storage';
import type { StorageState } from '../storageState';

/**
 * How views read the store. Each hook renders its view again only when what it gives has changed; "gated" ones give
 * nothing until the first load of the sessions has ended, so that no screen claims to be empty too early.
 */

/** For what no other hook gives. The result counts as unchanged while its fields or entries are the same. */
export function useStorage<Value>(selector: (state: StorageState) => Value): Value {
    return useStore(storage, useShallow(selector));
}

/** Given whenever there is nothing, so that nothing stays the same thing. */
export const EMPTY: readonly never[] = [];

/** Sorts the list that it is given. */
export const newestFirst = <Item extends { updatedAt: number }>(items: Item[]) =>
    items.sort((first, second) => second.updatedAt - first.updatedAt);
