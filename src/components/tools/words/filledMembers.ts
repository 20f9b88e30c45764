/** A sandbox of which nothing special is asked. */
const USUAL = 'use_default';

function isEmpty(value: unknown): boolean {
    if (typeof value === 'object' && value !== null) return Object.values(value).every(isEmpty);
    return !value || value === USUAL || (typeof value === 'string' && !value.trim());
}

/** What an input says: members that are off, blank or hold nothing stay away. */
export const filledMembers = (input: object): Record<string, unknown> =>
    Object.fromEntries(Object.entries(input).filter(([, value]) => !isEmpty(value)));
