import type { EngineContext } from '../engineContext';

/** A list tells how things were when the relay wrote it. What changed here since it was asked for is newer. */

/** From now on tells whether an id was deleted since this call. */
export function watchDeletions({ deletedIds }: EngineContext): (id: string) => boolean {
    const from = deletedIds.length;
    return (id) => deletedIds.indexOf(id, from) !== -1;
}

/** The fields as listed, but for those that changed between the two views of the held record. */
export function keepLiveFields<Item, Key extends keyof Item>(
    listed: Pick<Item, Key>,
    held: Item | undefined,
    before: Item | undefined,
    keys: readonly Key[],
): Pick<Item, Key> {
    const fields = {} as Pick<Item, Key>;
    for (const key of keys) fields[key] = held && held[key] !== before?.[key] ? held[key] : listed[key];
    return fields;
}
