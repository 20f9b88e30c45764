// Views compare these sets by identity, so a set is never changed: these functions return a new one.

export const withId = (ids: ReadonlySet<string>, id: string): ReadonlySet<string> => new Set(ids).add(id);

export const withoutId = (ids: ReadonlySet<string>, id: string): ReadonlySet<string> =>
    new Set([...ids].filter((other) => other !== id));
