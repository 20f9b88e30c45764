// A set that views compare by identity is never changed: these give a new one.

export const withId = (ids: ReadonlySet<string>, id: string): ReadonlySet<string> => new Set(ids).add(id);

export const withoutId = (ids: ReadonlySet<string>, id: string): ReadonlySet<string> =>
    new Set([...ids].filter((other) => other !== id));
