const ESCAPED: Record<string, string> = {
    a: '\x07',
    b: '\b',
    f: '\f',
    n: '\n',
    r: '\r',
    t: '\t',
    v: '\v',
};

/**
 * The plain form of a path as git prints it. Git quotes unusual names like C does, and writes a character beyond ASCII
 * as the octal values of its bytes, so several escapes can make up one character.
 */
export function decodeGitPath(printed: string): string {
    if (printed.length < 2 || !printed.startsWith('"') || !printed.endsWith('"')) return printed;
    const encoder = new TextEncoder();
    const bytes: number[] = [];
    let plain = '';
    const flush = () => {
        for (const byte of encoder.encode(plain)) bytes.push(byte);
        plain = '';
    };
    for (const [token, octal, escaped] of printed.slice(1, -1).matchAll(/\\([0-7]{1,3})|\\(.)|[^\\]+|\\$/gs)) {
        if (octal !== undefined) {
            flush();
            bytes.push(Number.parseInt(octal, 8) & 0xff);
        } else {
            plain += escaped === undefined ? token : (ESCAPED[escaped] ?? escaped);
        }
    }
    flush();
    return new TextDecoder().decode(Uint8Array.from(bytes));
}
