import { createHmac, timingSafeEqual } from 'node:crypto';

const HEADER = encode({ alg: 'HS256', typ: 'JWT' });

export interface TokenContent {
    /** Account id: the app reads it from the token. */
    sub: string;
    /** The account's sign-in key, so that a relay that starts anew still knows whose token this is. */
    key: string;
}

export class Tokens {
    constructor(private secret: string) {}

    issue(content: TokenContent): string {
        const text = `${HEADER}.${encode(content)}`;
        return `${text}.${this.sign(text)}`;
    }

    /** Undefined for a text that this relay has not signed. */
    read(token: string): TokenContent | undefined {
        const [header, content, signature] = token.split('.');
        if (header === undefined || content === undefined || signature === undefined) {
            return undefined;
        }
        const expected = Buffer.from(this.sign(`${header}.${content}`));
        const given = Buffer.from(signature);
        if (given.length !== expected.length || !timingSafeEqual(given, expected)) {
            return undefined;
        }
        return JSON.parse(Buffer.from(content, 'base64url').toString());
    }

    private sign(text: string): string {
        return createHmac('sha256', this.secret).update(text).digest('base64url');
    }
}

function encode(record: object): string {
    return Buffer.from(JSON.stringify(record)).toString('base64url');
}
