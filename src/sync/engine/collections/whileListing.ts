import type { EngineContext } from '../engineContext';

/** A list tells how things were when the relay wrote it. What changed here since it was asked for is newer. */

/** From now on tells whether an id was deleted since this call. */
export function watchDeletions({ deletedIds }: EngineContext): (id: string) => boolean {
    const from = deletedIds.length;
    return (id) => deletedIds.indexOf(id, from) !== -1;
}

/** The fields as listed, or all of them as held if one has changed since `before`: they tell of one thing together. */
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

/** Of each further field by itself the newer one: so news of a field that nobody thought of here is kept too. */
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
