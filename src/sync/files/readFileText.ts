import { decodeBase64 } from '@/encryption/base64';
import { createBreather } from '@/utils/async/breather';
import { delay } from '@/utils/async/time';
import { controlCharactersIn, looksBinary } from './fileKinds';

/** A multiple of four, so that each piece is base64 by itself. */
const PIECE_LETTERS = 65_536;
/** From here on, decoding takes long enough to be seen. */
const LONG_LETTERS = 2_000_000;
/** Time for the start to be drawn, before the rest takes the thread. */
const PAUSE_MS = 100;

/**
 * The text of a file that came as base64, without its byte order mark. Null for what is not text. It is decoded in pieces
 * between which the screen stays alive, and `onStart` is given the first lines of a long one ahead. A file that came in
 * several texts, each base64 by itself, is never joined: a copy of megabytes stops a slow phone for a moment.
 */
export async function readFileText(
    base64: string | readonly string[],
    onStart?: (lines: string) => void,
): Promise<string | null> {
    const decoder = new TextDecoder();
    const breathe = createBreather();
    const pieces: string[] = [];
    // Counted on the way: to search megabytes at once takes longer than a frame.
    let controlCharacters = 0;
    for (const letters of typeof base64 === 'string' ? [base64] : base64) {
        for (let at = 0; at < letters.length; at += PIECE_LETTERS) {
            if (pieces.length > 0) await breathe();
            const bytes = bytesOf(letters.slice(at, at + PIECE_LETTERS));
            if (!bytes) return null;
            const piece = decoder.decode(bytes, { stream: true });
            if (piece.includes('\0')) return null;
            pieces.push(piece);
            controlCharacters += controlCharactersIn(piece);
            if (pieces.length === 1 && onStart && letters.length > LONG_LETTERS && !looksBinary(piece)) {
                onStart(piece.slice(0, piece.lastIndexOf('\n') + 1) || piece);
                await delay(PAUSE_MS);
            }
        }
    }
    const text = pieces.join('') + decoder.decode();
    return looksBinary(text, controlCharacters) ? null : text;
}

function bytesOf(letters: string): Uint8Array | null {
    try {
        return decodeBase64(letters);
    } catch {
        return null;
    }
}
