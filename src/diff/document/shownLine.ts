import { markTurningSigns } from '@/utils/strings/markTurningSigns';

/** A line as it is drawn: each tab becomes the blanks that reach the next tab stop, and nothing turns its direction. */
export function shownLine(text: string, tabWidth: number): string {
    const line = markTurningSigns(text);
    if (!line.includes('\t')) return line;
    return line.split('\t').reduce((start, piece) => start + ' '.repeat(tabWidth - (start.length % tabWidth)) + piece);
}
