export type Fields = Record<string, unknown>;

/** An object with keys: neither null nor a list. */
export function isFields(value: unknown): value is Fields {
    return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/** The fields of a value from outside; none when it is no object. */
export function fieldsOf(value: unknown): Fields {
    return isFields(value) ? value : {};
}

/** A text from outside; empty when it is something else. */
export const textOrEmpty = (value: unknown): string => (typeof value === 'string' ? value : '');
