import { markTurningSigns } from '@/utils/strings/markTurningSigns';

/** Each tab becomes the blanks that reach the next tab stop. */
export function expandTabs(text: string, tabWidth: number): string {
    if (!text.includes('\t')) return text;
    return text.split('\t').reduce((start, piece) => start + ' '.repeat(tabWidth - (start.length % tabWidth)) + piece);
}

/** A line as it is drawn: with blanks in place of tabs, and nothing that deceives its reader, such as a break within. */
export const shownLine = (text: string, tabWidth: number): string =>
    expandTabs(markTurningSigns(text).replaceAll('\n', '\uFFFD'), tabWidth);
