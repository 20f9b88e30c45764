import { keepIfEqual } from '@/utils/values/keepIfEqual';
import { ownEntry } from '@/utils/values/ownEntry';

/**
 * Merges records into a collection by their ids, or with `replaceAll` replaces it by them. A record that equals the
 * held one keeps the held object, so that its views do not draw again.
 */
export function mergeById<Item extends { id: string }>(
    held: Readonly<Record<string, Item>>,
    items: readonly Item[],
    replaceAll = false,
): Record<string, Item> {
    const merged: Record<string, Item> = replaceAll ? {} : { ...held };
    for (const item of items) merged[item.id] = keepIfEqual(ownEntry(held, item.id), item);
    return keepIfEqual(held, merged);
}

export function without<Value>(record: Readonly<Record<string, Value>>, key: string): Record<string, Value> {
    const { [key]: _, ...rest } = record;
    return rest;
}
