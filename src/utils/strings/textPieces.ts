import { characterBoundary } from './characterBoundary';

/** Up to here a text is laid out in one go without a pause that a person would notice. */
const LONGEST_WHOLE = 20_000;
const PIECE = 8_000;

/**
 * A long text as pieces to draw one under the other. They part at a line break, for which the parting then stands;
 * only a line longer than a piece is parted within. A text that grows keeps its earlier pieces.
 */
export function textPieces(text: string): string[] {
    if (text.length <= LONGEST_WHOLE) return [text];
    const pieces: string[] = [];
    let start = 0;
    while (text.length - start > PIECE) {
        const stretch = text.slice(start, start + PIECE);
        let end = stretch.lastIndexOf('\n');
        // Empty lines go to the next piece: a browser does not draw the one at a text's end.
        while (end > 0 && stretch[end - 1] === '\n') end--;
        const piece = end > 0 ? stretch.slice(0, end) : text.slice(start, characterBoundary(text, start + PIECE));
        pieces.push(piece);
        start += piece.length + (end > 0 ? 1 : 0);
    }
    pieces.push(text.slice(start));
    return pieces;
}
