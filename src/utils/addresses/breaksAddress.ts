/** Such characters as JavaScript stores them, in two surrogates, or percent-encoded as in an address. */
const BEYOND_THE_BASIC_PLANE = /[\ud800-\udfff]|%f[0-4]/i;

/**
 * Whether the router would throw when it writes this into a screen's address, and end the whole app. No id of ours has
 * such characters, but one from a link or a notification may.
 */
export function breaksAddress(idOrPath: string): boolean {
    return BEYOND_THE_BASIC_PLANE.test(idOrPath);
}
