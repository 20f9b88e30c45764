import { decodeBase64 } from '@/encryption/base64';
import { createBreather } from '@/utils/async/breather';
import { delay } from '@/utils/async/time';
import { looksBinary } from './fileKinds';

/** A multiple of four, so that each piece is base64 by itself. */
const PIECE_LETTERS = 65_536;
/** From here on, decoding takes long enough to be seen. */
const LONG_LETTERS = 2_000_000;
/** Time for the start to be drawn, before the rest takes the thread. */
const PAUSE_MS = 100;

/**
 * The text of a file that came as base64, without its byte order mark. Null for what is not text. It is decoded in pieces
 * between which the screen stays alive, and `onStart` is given the first lines of a long one ahead.
 */
export async function readFileText(base64: string, onStart?: (lines: string) => void): Promise<string | null> {
    const decoder = new TextDecoder();
    const breathe = createBreather();
    const pieces: string[] = [];
    for (let at = 0; at < base64.length; at += PIECE_LETTERS) {
        const stream = at + PIECE_LETTERS < base64.length;
        const bytes = bytesOf(base64.slice(at, at + PIECE_LETTERS));
        if (!bytes) return null;
        const piece = decoder.decode(bytes, { stream });
        if (piece.includes('\0')) return null;
        pieces.push(piece);
        if (at === 0 && onStart && base64.length > LONG_LETTERS && !looksBinary(piece)) {
            onStart(piece.slice(0, piece.lastIndexOf('\n') + 1) || piece);
            await delay(PAUSE_MS);
        }
        if (stream) await breathe();
    }
    const text = pieces.join('');
    return looksBinary(text) ? null : text;
}

function bytesOf(letters: string): Uint8Array | null {
    try {
        return decodeBase64(letters);
    } catch {
        return null;
    }
}
