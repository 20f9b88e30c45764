import { characterBoundary } from './characterBoundary';

/** Up to here a text is laid out in one go without a pause that a person would notice. */
const LONGEST_WHOLE = 20_000;
const PIECE = 8_000;

/**
 * Cuts a long text into pieces to draw one below the other. The cuts are at line breaks, which are left out because
 * each piece begins a new line anyway. Only a line longer than a piece is cut within. A text that grows at its end
 * keeps its earlier pieces.
 */
export function textPieces(text: string): string[] {
    if (text.length <= LONGEST_WHOLE) return [text];
    const pieces: string[] = [];
    let start = 0;
    while (text.length - start > PIECE) {
        const stretch = text.slice(start, start + PIECE);
        let end = stretch.lastIndexOf('\n');
        // Empty lines go to the next piece, because a browser does not draw an empty line at the end of a text.
        while (end > 0 && stretch[end - 1] === '\n') end--;
        const piece = end > 0 ? stretch.slice(0, end) : text.slice(start, characterBoundary(text, start + PIECE));
        pieces.push(piece);
        start += piece.length + (end > 0 ? 1 : 0);
    }
    pieces.push(text.slice(start));
    return pieces;
}
