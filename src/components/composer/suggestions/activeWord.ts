import type { TextSelection } from '@/components/kit/textField/textFieldRecord';

const DEFAULT_PREFIXES: readonly string[] = ['@', '/', ':'];
const STOP_CHARACTERS = new Set('\n,()[]{}<>;!?.');

/** The word at the caret, if it begins with a prefix like "@" or "/". */
export interface ActiveWordMatch {
    /** The whole word, including what follows the caret. */
    word: string;
    /** The part of the word before the caret. */
    activeWord: string;
    offset: number;
    length: number;
    activeLength: number;
    endOffset: number;
}

/** Finds the start of the word. It may lie before one space, so that a command keeps its first argument. */
function findWordStart(text: string, caret: number, prefixes: readonly string[]): number {
    let space = -1;
    for (let at = caret - 1; at >= 0; at--) {
        const character = text.charAt(at);
        if (character === ' ') {
            if (space >= 0) break;
            space = at;
        } else if (prefixes.includes(character) && (at === 0 || text[at - 1] === ' ' || text[at - 1] === '\n')) {
            return at;
        } else if (STOP_CHARACTERS.has(character)) {
            return at + 1;
        }
    }
    return space + 1;
}

function findWordEnd(text: string, caret: number, isPath: boolean): number {
    let end = caret;
    for (; end < text.length; end++) {
        const character = text.charAt(end);
        if (character === ' ' || (STOP_CHARACTERS.has(character) && !(isPath && character === '.'))) break;
    }
    return end;
}

export function findActiveWord(
    text: string,
    { start: caret, end }: TextSelection,
    prefixes: readonly string[] = DEFAULT_PREFIXES,
): ActiveWordMatch | undefined {
    if (caret !== end || caret === 0) return undefined;
    const offset = findWordStart(text, caret, prefixes);
    const activeWord = text.slice(offset, caret);
    if (/^.\s|\s$/.test(activeWord) || !prefixes.includes(activeWord.charAt(0))) return undefined;
    const endOffset = findWordEnd(text, caret, activeWord.startsWith('@'));
    const word = text.slice(offset, endOffset);
    return { word, activeWord, offset, length: word.length, activeLength: activeWord.length, endOffset };
}

export function findActiveWordString(
    text: string,
    selection: TextSelection,
    prefixes?: readonly string[],
): string | undefined {
    return findActiveWord(text, selection, prefixes)?.activeWord;
}

export const getActiveWordQuery = (word: string): string => word.slice(1);

/** Puts the replacement in place of the whole active word, or of the selection if there is no such word. */
export function applySuggestion(
    text: string,
    selection: TextSelection,
    replacement: string,
    prefixes?: readonly string[],
    addSpace = true,
): { text: string; cursorPosition: number } {
    const match = findActiveWord(text, selection, prefixes);
    const rest = text.slice(match?.endOffset ?? selection.end);
    const space = addSpace && !(match && rest.startsWith(' ')) ? ' ' : '';
    const head = text.slice(0, match?.offset ?? selection.start) + replacement + space;
    return { text: head + rest, cursorPosition: head.length };
}
