/** Each tab becomes the blanks that reach the next tab stop. */
export function expandTabs(text: string, tabWidth: number): string {
    return text.split('\t').reduce((line, piece) => line + ' '.repeat(tabWidth - (line.length % tabWidth)) + piece);
}
