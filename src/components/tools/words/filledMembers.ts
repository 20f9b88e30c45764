/** With this value a call asks for nothing special of its sandbox. */
const USUAL = 'use_default';

function isEmpty(value: unknown): boolean {
    if (typeof value === 'object' && value !== null) return Object.values(value).every(isEmpty);
    return !value || value === USUAL || (typeof value === 'string' && !value.trim());
}

/** The members of an input that say something, without those that are off, blank or empty. */
export const filledMembers = (input: object): Record<string, unknown> =>
    Object.fromEntries(Object.entries(input).filter(([, value]) => !isEmpty(value)));
