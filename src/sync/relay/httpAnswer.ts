/**
 * An answer that has arrived completely. On the phone, a `Response` cannot be made from bytes, because it would read
 * them as Latin-1.
 */
export type HttpAnswer = Pick<Response, 'ok' | 'status' | 'statusText' | 'text' | 'json' | 'arrayBuffer'>;

interface Reading {
    maxBytes: number;
    signal: AbortSignal;
    /** Called when another piece of the answer has arrived. */
    onProgress(): void;
}

export async function readAnswer(response: Response, reading: Reading): Promise<HttpAnswer> {
    const { ok, status, statusText } = response;
    const bytes = await readBody(response, reading).catch((error) => {
        // The status of a refusal is enough, even if its text cannot be read.
        if (ok || reading.signal.aborted) throw error;
        return new Uint8Array();
    });
    const text = async () => new TextDecoder().decode(bytes);
    const json = async () => JSON.parse(await text());
    return { ok, status, statusText, text, json, arrayBuffer: async () => bytes.buffer };
}

async function readBody({ body, headers }: Response, { maxBytes, signal, onProgress }: Reading) {
    const reader = body?.getReader();
    if (!reader) return new Uint8Array();
    const checkSize = (size: number) => {
        if (size > maxBytes) throw new Error(`The answer is larger than ${maxBytes} bytes`);
    };
    // On the phone, a request that fails just before its first read leaves that read waiting for ever.
    const stop = () => void reader.cancel().catch(() => {});
    signal.addEventListener('abort', stop);
    try {
        checkSize(Number(headers.get('content-length')));
        const pieces: Uint8Array[] = [];
        let size = 0;
        while (!signal.aborted) {
            const { done, value } = await reader.read();
            if (done) break;
            size += value.length;
            checkSize(size);
            pieces.push(value);
            onProgress();
        }
        if (signal.aborted) throw new DOMException('Aborted', 'AbortError');
        return join(pieces, size);
    } catch (error) {
        stop();
        throw error;
    } finally {
        signal.removeEventListener('abort', stop);
    }
}

function join(pieces: readonly Uint8Array[], size: number): Uint8Array<ArrayBuffer> {
    const bytes = new Uint8Array(size);
    let offset = 0;
    for (const piece of pieces) {
        bytes.set(piece, offset);
        offset += piece.length;
    }
    return bytes;
}
