const BASE64 = /^[A-Za-z0-9+/]{8,128}={0,2}$/;

/** How many half bytes describe a channel of so many waves across and down. */
function termsOf(across: number, down: number): number {
    let terms = 0;
    for (let y = 0; y < down; y++) terms += Math.ceil((across * (down - y)) / down);
    return terms - 1;
}

function isWhole(bytes: string): boolean {
    const hasAlpha = bytes.charCodeAt(2) >= 0x80;
    const isLandscape = bytes.charCodeAt(4) >= 0x80;
    const shortSide = bytes.charCodeAt(3) & 7;
    if (shortSide === 0) return false;
    const [long, short] = [hasAlpha ? 5 : 7, Math.max(3, shortSide)];
    const light = isLandscape ? termsOf(long, short) : termsOf(short, long);
    const terms = light + 2 * termsOf(3, 3) + (hasAlpha ? termsOf(5, 5) : 0);
    return bytes.length >= (hasAlpha ? 6 : 5) + Math.ceil(terms / 2);
}

/**
 * What a picture view shows until its picture has loaded. Undefined for a malformed hash, at which the view would
 * throw.
 */
export function thumbhashPlaceholder(thumbhash: unknown): { thumbhash: string } | undefined {
    if (typeof thumbhash !== 'string' || !BASE64.test(thumbhash)) return undefined;
    try {
        return isWhole(atob(thumbhash)) ? { thumbhash } : undefined;
    } catch {
        return undefined;
    }
}
