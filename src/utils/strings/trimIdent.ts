/** Takes off a template's blank first and last lines, and the indentation that all its lines have. */
export function trimIdent(text: string): string {
    const lines = text.split('\n');
    const filled = lines.flatMap((line, index) => (line.trim() ? index : []));
    const kept = lines.slice(filled[0] ?? lines.length, (filled.at(-1) ?? -1) + 1);
    const indentation = Math.min(...filled.map((index) => lines[index]!.search(/\S/)));
    return kept.map((line) => line.slice(indentation)).join('\n');
}
