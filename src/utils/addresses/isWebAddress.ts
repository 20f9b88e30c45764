/** Any other address may lead into this app or another one, and do something there. */
export function isWebAddress(value: unknown): value is string {
    return typeof value === 'string' && /^https?:\/\//i.test(value);
}
