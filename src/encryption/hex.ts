/** "mac" puts a colon between the bytes, as in a network card's address. */
type HexForm = 'normal' | 'mac';

export function encodeHex(bytes: Uint8Array, form: HexForm = 'normal'): string {
    return Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join(form === 'mac' ? ':' : '');
}

export function decodeHex(text: string, form: HexForm = 'normal'): Uint8Array {
    const digits = form === 'mac' ? text.replaceAll(':', '') : text;
    if (digits.length % 2 !== 0 || /[^0-9a-f]/i.test(digits)) throw new Error('Not hexadecimal');
    return Uint8Array.from({ length: digits.length / 2 }, (_, index) =>
        Number.parseInt(digits.slice(index * 2, index * 2 + 2), 16),
    );
}
