/** A host with its port. An IPv6 address has brackets. */
const HOST = String.raw`(?:\[[\da-f:.]+\])?[\w.%:-]*`;
/** What an address is replaced with. */
const URL_TOKEN = String.raw`\[url(?::${HOST})?\]`;
const AFTER_OPENING = String.raw`(?<=^|[\s(["'=])`;
const TO_CLOSING = String.raw`[^"')\],}]*`;
const PATH = String.raw`[\w.~@-]+(?:\/[\w.~@-]+)+(?:\?[^\s"'<>]*)?`;
const SCHEME = '[a-z][a-z0-9+.-]*';
const FILE_ROOTS = String.raw`Users|home|var|tmp|private|Volumes|data\/user\/0|data\/data|storage\/emulated\/0|sdcard`;

const BEARER = String.raw`\bBearer\s+[\w.~+/=-]+`;

const wholeUrlToken = new RegExp(`^${URL_TOKEN}$`, 'i');

type Rule = readonly [pattern: RegExp, token: string | ((match: string, ...groups: string[]) => string)];

/** Applied in this order, each to the whole text. */
const rules: readonly Rule[] = [
    // Comes first: the rules for addresses would take "Authorization:Bearer" for one, and leave the token behind it.
    [new RegExp(`${BEARER}(?![\\w.~+/=:-])`, 'gi'), '[redacted-token]'],
    [/\bdata:[\s\S]*$/i, '[data-uri]'],
    [/\bfile:\/\/.*/gi, '[local-file]'],
    [new RegExp(`${AFTER_OPENING}[a-z]:\\/${TO_CLOSING}`, 'gi'), '[local-file]'],
    [new RegExp(`${AFTER_OPENING}[a-z]:\\\\${TO_CLOSING}`, 'gi'), '[local-file]'],
    [new RegExp(String.raw`\b${SCHEME}:\/\/[^\s"'<>]+`, 'gi'), describeUrl],
    [
        new RegExp(String.raw`${URL_TOKEN}|(?<![\w.+[-])(${SCHEME}):(?:(?!${URL_TOKEN})[^\s"'<>])+`, 'gi'),
        (match, scheme) => (scheme ? `[url:${scheme.toLowerCase()}]` : match),
    ],
    [new RegExp(BEARER, 'gi'), '[redacted-token]'],
    [new RegExp(String.raw`\bref(?:\s*[=:]\s*|\s+)\/?${PATH}`, 'gi'), 'ref=[attachment-ref]'],
    [/\b(?:X-Amz-[a-z0-9-]+|AWSAccessKeyId|policy|token|access_token|signature)=[^\s"'<>]+/gi, '[redacted-query]'],
    [new RegExp(String.raw`${AFTER_OPENING}\/(?:${FILE_ROOTS})\/${TO_CLOSING}`, 'g'), '[local-file]'],
    [new RegExp(String.raw`(?<=^|[\s(["'])\/?(?:jorvi|sessions)\/${PATH}`, 'gi'), '[attachment-ref]'],
];

/**
 * Takes out of an error's text what must not reach a log: tokens, signed addresses, files of the phone, references to
 * people's attachments. A text may pass through here several times, so a clean text stays as it is.
 */
export function sanitizeDiagnosticText(text: string): string;
export function sanitizeDiagnosticText(text: string | undefined): string | undefined;
export function sanitizeDiagnosticText(text: string | undefined): string | undefined {
    const clean = (dirty: string, [pattern, token]: Rule) =>
        dirty.replace(pattern, (...match) => (typeof token === 'string' ? token : token(...match)));
    return text && rules.reduce(clean, text);
}

function describeUrl(address: string): string {
    try {
        const { protocol, host } = new URL(address);
        if (protocol === 'file:') return '[local-file]';
        const token = `[url:${host}]`;
        return host && wholeUrlToken.test(token) ? token : '[url]';
    } catch {
        return '[url]';
    }
}
