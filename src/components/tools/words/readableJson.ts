/**
 * Any escape sequence of JSON, not only a line break: otherwise an escaped backslash before an "n" would be read as
 * one.
 */
const ESCAPES = /\\(?:r\\n|.)/g;

/**
 * Turns the escaped line breaks of a text into real ones, indented below its first line. Everything else stays escaped,
 * so that no text can pass for a member.
 */
function breakLine(line: string): string {
    if (!line.includes('\\n')) return line;
    const next = `\n${/^ */.exec(line)?.[0]}    `;
    return line.replace(ESCAPES, (spelt) => (spelt.endsWith('n') ? next : spelt));
}

/** A value as indented JSON for people to read. `spell` may change the texts in it. */
export function readableJson(value: unknown, spell?: (text: string) => string): string {
    const replacer = spell && ((_: string, member: unknown) => (typeof member === 'string' ? spell(member) : member));
    return JSON.stringify(value, replacer, 2)?.split('\n').map(breakLine).join('\n');
}
