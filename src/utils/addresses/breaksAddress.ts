/** Plain, or as an address holds it. */
const BEYOND_THE_BASIC_PLANE = /[\ud800-\udfff]|%f[0-4]/i;

/**
 * Whether the router would fail, and the whole app with it, at writing this into a screen's address. No id of ours has
 * such characters, but a link or a notification may bring any.
 */
export function breaksAddress(idOrPath: string): boolean {
    return BEYOND_THE_BASIC_PLANE.test(idOrPath);
}
