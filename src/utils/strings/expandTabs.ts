import { columnsOf } from './columnsOf';

/** Each tab becomes the blanks that reach the next tab stop of its line. */
export function expandTabs(text: string, tabWidth: number): string {
    if (!text.includes('\t')) return text;
    const [first = '', ...rest] = text.split('\t');
    const parts = [first];
    let column = 0;
    let before = first;
    for (const piece of rest) {
        const lineStart = before.lastIndexOf('\n') + 1;
        column = (lineStart > 0 ? 0 : column) + columnsOf(before.slice(lineStart));
        const blanks = tabWidth - (column % tabWidth);
        column += blanks;
        parts.push(' '.repeat(blanks), piece);
        before = piece;
    }
    return parts.join('');
}
