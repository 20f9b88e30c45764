import type { TokenStream } from 'prismjs';
import { findGrammar, tokenize } from './grammars';

/** The colour classes of code. The theme has a colour for each. */
export type SyntaxKind =
    | 'plain'
    | 'keyword'
    | 'string'
    | 'comment'
    | 'number'
    | 'function'
    | 'type'
    | 'operator'
    | 'punctuation'
    | 'tag'
    | 'attr'
    | 'variable';

/** The next `n` code units of a line are of the kind `k`. */
export interface SyntaxRun {
    k: SyntaxKind;
    n: number;
}

const TOKEN_TYPES: Partial<Record<SyntaxKind, string[]>> = {
    keyword: ['keyword', 'boolean', 'null', 'important', 'atrule', 'rule', 'directive', 'entity'],
    string: ['string', 'char', 'regex', 'template-string', 'attr-value', 'url'],
    comment: ['comment', 'prolog', 'doctype', 'cdata', 'docstring'],
    number: ['number', 'hexcode', 'unit'],
    function: ['function', 'method', 'function-variable', 'macro'],
    type: ['class-name', 'builtin', 'symbol', 'namespace', 'selector'],
    operator: ['operator', 'arrow'],
    punctuation: ['punctuation', 'interpolation-punctuation'],
    tag: ['tag', 'script'],
    attr: ['attr-name', 'property', 'parameter'],
    variable: ['variable', 'constant'],
};
const KIND_OF_TYPE = new Map(
    Object.entries(TOKEN_TYPES).flatMap(([kind, types]) => types.map((type) => [type, kind as SyntaxKind] as const)),
);

export function classify(tokenType: string): SyntaxKind {
    return KIND_OF_TYPE.get(tokenType) ?? 'plain';
}

export function plainRuns(line: string): SyntaxRun[] {
    return line ? [{ k: 'plain', n: line.length }] : [];
}

function append(lines: SyntaxRun[][], text: string, kind: SyntaxKind): void {
    text.split('\n').forEach((piece, index) => {
        if (index > 0) lines.push([]);
        const line = lines.at(-1);
        const last = line?.at(-1);
        if (!piece || !line) return;
        if (last?.k === kind) last.n += piece.length;
        else line.push({ k: kind, n: piece.length });
    });
}

/** The innermost token that has a kind decides; what has none takes the kind of the token around it. */
function walk(lines: SyntaxRun[][], stream: TokenStream, inherited: SyntaxKind): void {
    if (typeof stream === 'string') {
        append(lines, stream, inherited);
    } else if (Array.isArray(stream)) {
        for (const part of stream) walk(lines, part, inherited);
    } else {
        const kind = classify(stream.type);
        walk(lines, stream.content, kind === 'plain' ? inherited : kind);
    }
}

const NO_WORD = /[^\w$\xa0-\uffff]+/;
const LONGEST_WORD = 1000;

const STYLE_SHEETS = ['css', 'scss', 'less'];
const STYLE_COMMENT = /\/\*[\s\S]*?\*\/|(?<!:)\/\/.*/g;
const NO_SELECTOR = /[;}()@]/;
const LONGEST_VALUE = 1000;

/**
 * False for text on which a grammar would work for seconds. Grammars read a word again from each of its letters, which
 * is slow for many thousand letters, as in packed data. The same happens with a long list of values in a style sheet:
 * up to its end it might be a selector.
 */
function isReadable(text: string, language: string): boolean {
    if (!text.split(NO_WORD).every((word) => word.length <= LONGEST_WORD)) return false;
    if (text.length <= LONGEST_VALUE || !STYLE_SHEETS.includes(language)) return true;
    const parts = text.replace(STYLE_COMMENT, '').split(NO_SELECTOR);
    return parts.every((part) => part.length - part.lastIndexOf('{') <= LONGEST_VALUE);
}

/** The runs of each line. They cover the line, and neighbours differ in kind. Without a grammar all is plain. */
export function highlightLines(text: string, language: string | null): SyntaxRun[][] {
    const grammar = language && isReadable(text, language) ? findGrammar(language) : undefined;
    if (grammar) {
        try {
            const lines: SyntaxRun[][] = [[]];
            walk(lines, tokenize(text, grammar), 'plain');
            return lines;
        } catch {
            // A grammar that stumbles leaves the text plain.
        }
    }
    return text.split('\n').map(plainRuns);
}
