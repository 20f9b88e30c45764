import { decodeBase64 } from '@/encryption/base64';
import { createBreather } from '@/utils/async/breather';
import { delay } from '@/utils/async/time';
import { controlCharactersIn, looksBinary } from './fileKinds';

/** A multiple of four, so that each piece is valid base64 by itself. */
const PIECE_LETTERS = 65_536;
/** Decoding a text of this length or more takes long enough to be noticed. */
const LONG_LETTERS = 2_000_000;
/** Time to draw the first lines, before the rest keeps the thread busy. */
const PAUSE_MS = 100;

/**
 * Decodes the text of a file from base64, without its byte order mark. Null for a file that is not text. The work is
 * done in pieces, so that the screen keeps reacting. `onStart` gets the first lines of a long text early. A file may
 * also come as several texts, each valid base64 by itself. They are never joined, because copying megabytes stops a
 * slow phone for a moment.
 */
export async function readFileText(
    base64: string | readonly string[],
    onStart?: (lines: string) => void,
): Promise<string | null> {
    const decoder = new TextDecoder();
    const breathe = createBreather();
    const pieces: string[] = [];
    // Counted piece by piece: searching megabytes at once takes longer than a frame.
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
