import { characterBoundary } from './characterBoundary';

/** Nearly all codes are for colours and other styles. They go first, in one cheap pass. */
// biome-ignore lint/suspicious/noControlCharactersInRegex: it begins every code
const STYLES = /\u001B\[[\d;:]*m/g;
/**
 * All other codes: titles and the addresses of links, which end with a sign of their own; movements and modes; letters
 * for the terminal alone. A code that is cut by the end of the text goes as well.
 */
const OTHERS =
    // biome-ignore lint/suspicious/noControlCharactersInRegex: they are what is taken out
    /\u001B[\]PX^_][^\u0007\u001B\n]*(?:\u0007|\u001B\\|$)|\u001B\[[0-?]*[ -/]*(?:[@-~]|$)|\u001B(?:[ -/]*[0-~])?|[\0-\u0007\u000E-\u001A]/g;
// biome-ignore lint/suspicious/noControlCharactersInRegex: they are what is looked for
const ANY = /[\0-\u0008\r\u000E-\u001B]/;

/** Stands where the rest of a line was cleared. `OTHERS` has taken it out of what the program itself printed. */
const CLEARED = '\0';
const MOVES = new Map([
    ...['\u001B[G', '\u001B[0G', '\u001B[1G'].map((code) => [code, '\r'] as const),
    ...['\u001B[K', '\u001B[0K', '\u001B[J', '\u001B[0J'].map((code) => [code, CLEARED] as const),
    ['\u001B[2K', `\r${CLEARED}`],
]);

/** Each backspace takes the letter before it: manual pages print the letters of their headings twice. */
function applyBackspaces(text: string): string {
    const letters: string[] = [];
    for (const letter of text) {
        if (letter !== '\b') letters.push(letter);
        else if (letters.at(-1) !== '\n') letters.pop();
    }
    return letters.join('');
}

/** What is left of a line that was written over itself: each time only as much is covered as was written. */
function lastState(line: string): string {
    let shown = '';
    for (const state of line.split('\r').reverse()) {
        const written = state.replaceAll(CLEARED, '');
        shown += written.slice(characterBoundary(written, shown.length));
        if (written !== state) break;
    }
    return shown;
}

/**
 * What a program printed, as a terminal shows it in the end: without the codes for colours, links, titles and the
 * cursor, and with the last state only of progress that was written over itself.
 */
export function withoutTerminalCodes(output: string): string {
    if (!ANY.test(output)) return output;
    let text = output
        .replace(STYLES, '')
        .replace(OTHERS, (code) => MOVES.get(code) ?? '')
        .replaceAll('\r\n', '\n');
    if (text.includes('\b')) text = applyBackspaces(text);
    if (text.includes('\r')) {
        text = text
            .split('\n')
            .map((line) => (line.includes('\r') ? lastState(line) : line))
            .join('\n');
    }
    return text.replaceAll(CLEARED, '');
}
