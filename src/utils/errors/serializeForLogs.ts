const MAX_LENGTH = 4000;
const MAX_DEPTH = 5;

/** The values of these keys never reach a log. */
const SECRET_KEYS = new Set(['secret', 'token', 'inferenceOpenAIKey', 'encryptionKey']);

/**
 * Gives any value as text for a log line. It never throws, says of a secret only that there is one, and stops
 * reading a large value where the line is full.
 */
export function serializeForLogs(value: unknown): string {
    if (typeof value === 'string') return clip(value);
    let text = '';
    const above = new Set<object>();

    const write = (piece: string) => {
        text += piece;
        return text.length < MAX_LENGTH;
    };

    const writeEntries = (open: string, entries: Iterable<[string | null, unknown]>, close: string) => {
        let separator = open;
        for (const [key, entry] of entries) {
            if (!write(separator)) return;
            separator = ', ';
            if (key !== null) write(`${key}: `);
            if (key !== null && SECRET_KEYS.has(key) && entry != null) write('[hidden]');
            else visit(entry);
        }
        write(separator === open ? open + close : close);
    };

    const visitObject = (object: object) => {
        if (object instanceof Error) write(describeError(object));
        else if (object instanceof Date) write(Number.isNaN(object.getTime()) ? 'Invalid Date' : object.toISOString());
        // Bytes are keys and sealed content: their number is all that a log needs.
        else if (ArrayBuffer.isView(object)) write(`${object.constructor.name}(${object.byteLength} bytes)`);
        else if (object instanceof ArrayBuffer) write(`ArrayBuffer(${object.byteLength} bytes)`);
        else if (above.has(object)) write('[circular]');
        else if (above.size >= MAX_DEPTH) write(Array.isArray(object) ? '[…]' : '{…}');
        else {
            above.add(object);
            if (Array.isArray(object) || object instanceof Set) writeEntries('[', unnamed(object), ']');
            else writeEntries('{', object instanceof Map ? namedByMap(object) : named(object), '}');
            above.delete(object);
        }
    };

    const visit = (entry: unknown) => {
        if (typeof entry === 'string') write(above.size === 0 ? entry : JSON.stringify(clip(entry)));
        else if (typeof entry === 'function') write(`[function ${entry.name}]`);
        else if (typeof entry !== 'object' || entry === null) write(String(entry));
        else visitObject(entry);
    };

    try {
        visit(value);
    } catch {
        write('[unreadable]');
    }
    return clip(text);
}

function clip(text: string): string {
    return text.length <= MAX_LENGTH ? text : `${text.slice(0, MAX_LENGTH)}… (${text.length} characters)`;
}

function describeError(error: Error): string {
    const heading = `${error.name}: ${error.message}`;
    // Some engines begin the stack with the heading, others with the first frame.
    if (!error.stack) return heading;
    return error.stack.startsWith(error.name) ? error.stack : `${heading}\n${error.stack}`;
}

function* unnamed(list: Iterable<unknown>): Iterable<[null, unknown]> {
    for (const entry of list) yield [null, entry];
}

function* namedByMap(map: Map<unknown, unknown>): Iterable<[string, unknown]> {
    for (const [key, entry] of map) yield [String(key), entry];
}

function* named(object: object): Iterable<[string, unknown]> {
    for (const key of Object.keys(object)) yield [key, (object as Record<string, unknown>)[key]];
}
