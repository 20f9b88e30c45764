/** A line break as JSON spells it, or any other escape, which keeps its backslash from being read as another's. */
const ESCAPES = /\\(?:r\\n|.)/g;

/** The line breaks of a text become real, indented below it. All else stays escaped, so it cannot pass for a member. */
function breakLine(line: string): string {
    if (!line.includes('\\n')) return line;
    const next = `\n${/^ */.exec(line)?.[0]}    `;
    return line.replace(ESCAPES, (spelt) => (spelt.endsWith('n') ? next : spelt));
}

/** A value as indented JSON for people to read. */
export const readableJson = (value: unknown): string =>
    JSON.stringify(value, null, 2)?.split('\n').map(breakLine).join('\n');
