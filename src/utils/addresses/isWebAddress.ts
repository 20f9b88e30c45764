/**
 * Whether the address leads to a web page. Any other address may open this app or another one, and set something off
 * there.
 */
export function isWebAddress(value: unknown): value is string {
    return typeof value === 'string' && /^https?:\/\//i.test(value);
}
