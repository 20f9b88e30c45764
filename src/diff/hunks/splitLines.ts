/** A final line break begins no further line, so the empty text has none. A "\r" stays part of its line. */
export function splitLines(text: string): string[] {
    const lines = text.split('\n');
    if (lines.at(-1) === '') lines.pop();
    return lines;
}
