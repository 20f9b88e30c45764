import type { EngineContext } from '../engineContext';

/** A list tells how things were when the relay wrote it. What changed here since it was asked for is newer. */

/** Returns a function that tells whether an id has been deleted since this call. */
export function watchDeletions({ deletedIds }: EngineContext): (id: string) => boolean {
    const from = deletedIds.length;
    return (id) => deletedIds.indexOf(id, from) !== -1;
}

/**
 * Returns these fields as listed, or all of them as held if one of them has changed since `before`. They belong
 * together and must not be mixed.
 */
export function keepLiveFields<Item, Key extends keyof Item>(
    listed: Item,
    held: Item | undefined,
    before: Item | undefined,
    keys: readonly Key[],
): Pick<Item, Key> {
    const source = held && keys.some((key) => held[key] !== before?.[key]) ? held : listed;
    const fields = {} as Pick<Item, Key>;
    for (const key of keys) fields[key] = source[key];
    return fields;
}

/**
 * Returns the held value of every other field that has changed since `before`. So an update to a field without a rule
 * of its own is kept, too.
 */
export function keepChangedFields<Item extends object>(
    listed: Item,
    held: Item | undefined,
    before: Item | undefined,
    except: ReadonlySet<PropertyKey>,
): Partial<Item> {
    const fields: Partial<Item> = {};
    for (const key of Object.keys(listed) as (keyof Item)[]) {
        if (held && !except.has(key) && held[key] !== before?.[key]) fields[key] = held[key];
    }
    return fields;
}
