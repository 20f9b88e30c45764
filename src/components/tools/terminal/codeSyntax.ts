import {
    MAX_SYNTAX_CHARACTERS,
    MAX_SYNTAX_LINES,
    type SyntaxInput,
    type SyntaxOutcome,
    type SyntaxPlanEntry,
    syntaxKey,
    withinSyntaxLimits,
} from '@/diff/colouring/job';
import { mergeSpans } from '@/diff/document/mergeSpans';
import type { SyntaxKind } from '@/diff/syntax/highlightLines';

/** Each span is a text element on the screen, so a text that needs more spans than this stays uncoloured. */
export const MAX_CODE_SYNTAX_SPANS = 2000;

export interface CodeSpan {
    t: string;
    k: SyntaxKind;
}

/** The highlighter's job for this text, or none if the text is not to be coloured. */
export function planCodeSyntax(text: string, language: string | null | undefined): SyntaxPlanEntry[] {
    if (!language || !text || text.length > MAX_SYNTAX_CHARACTERS) return [];
    const lines = text.split('\n', MAX_SYNTAX_LINES + 1).map((line) => ({ text: line, type: 'ctx' as const }));
    const input = { language, lines };
    return withinSyntaxLimits(input) ? [{ key: syntaxKey(input), input }] : [];
}

/** The whole text as spans, or null where it is to stay plain. */
export function codeSyntaxSpans({ lines }: SyntaxInput, outcome: SyntaxOutcome | undefined): CodeSpan[] | null {
    if (outcome?.status !== 'highlighted' || !outcome.result) return null;
    const spans: CodeSpan[] = [];
    const append = ({ t, k }: CodeSpan) => {
        const last = spans.at(-1);
        if (last?.k === k) last.t += t;
        else spans.push({ t, k });
    };
    for (const [position, { text }] of lines.entries()) {
        if (position > 0) append({ t: '\n', k: 'plain' });
        mergeSpans(text, outcome.result.runs[position] ?? [], undefined, 1).forEach(append);
        if (spans.length > MAX_CODE_SYNTAX_SPANS) return null;
    }
    return spans.some(({ k }) => k !== 'plain') ? spans : null;
}

/** Divides a text's spans among its pieces. The line break between two pieces belongs to neither. */
export function spansByPiece(spans: readonly CodeSpan[], pieces: readonly string[]): CodeSpan[][] {
    let pieceStart = 0;
    return pieces.map(({ length }) => {
        const own: CodeSpan[] = [];
        let start = -pieceStart;
        for (const { t, k } of spans) {
            if (start < length && start + t.length > 0)
                own.push({ t: t.slice(Math.max(0, -start), length - start), k });
            start += t.length;
        }
        pieceStart += length + 1;
        return own;
    });
}
