const TYPE = /^data:image\/(?:png|jpe?g|gif|webp|bmp|avif|hei[cf]);base64,/i;
/** How the bytes of each of these types begin. */
const START = /^(?:iVBORw0K|\/9j\/|R0lGOD|UklGR|Qk|AAAA.[GWm2]Z0)/;

/**
 * Whether a data address holds a picture made of pixels, and not an SVG drawing: a short drawing can ask for more work
 * than a device does in a minute. The first bytes are checked as well, because the phone recognises a drawing under
 * every type.
 */
export function holdsPixels(url: string): boolean {
    const [type] = TYPE.exec(url) ?? [];
    return type !== undefined && START.test(url.slice(type.length, type.length + 8));
}
