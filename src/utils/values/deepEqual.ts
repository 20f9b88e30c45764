/**
 * Compares lists entry by entry and plain records key by key; everything else, such as a date or a map, by identity.
 * Records share most of their parts with their predecessors, so the first line usually answers.
 */
export function deepEqual(first: unknown, second: unknown): boolean {
    if (Object.is(first, second)) return true;
    if (typeof first !== 'object' || typeof second !== 'object' || first === null || second === null) return false;

    if (Array.isArray(first) || Array.isArray(second)) {
        if (!Array.isArray(first) || !Array.isArray(second) || first.length !== second.length) return false;
        return first.every((entry, index) => deepEqual(entry, second[index]));
    }
    if (!isPlain(first) || !isPlain(second)) return false;
    const keys = Object.keys(first);
    if (keys.length !== Object.keys(second).length) return false;
    return keys.every((key) => Object.hasOwn(second, key) && deepEqual(first[key], second[key]));
}

function isPlain(value: object): value is Record<string, unknown> {
    const prototype = Object.getPrototypeOf(value);
    return prototype === Object.prototype || prototype === null;
}
