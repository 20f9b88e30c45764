import { highlightLines, type SyntaxKind } from './highlightLines';

export type CodeKind = SyntaxKind | 'added' | 'removed';

/** A stretch of code in one colour. It may hold line breaks. */
export interface CodePiece {
    kind: CodeKind;
    text: string;
}

/** Colouring takes time and a view for each piece: longer code stays plain. */
const LONGEST = 20_000;

function kindOfDiffLine(line: string): CodeKind {
    if (line.startsWith('@@')) return 'comment';
    return line.startsWith('+') ? 'added' : line.startsWith('-') ? 'removed' : 'plain';
}

function push(pieces: CodePiece[], kind: CodeKind, text: string): void {
    const last = pieces.at(-1);
    if (last?.kind === kind) last.text += text;
    else if (text) pieces.push({ kind, text });
}

/** Code cut where its colour changes. The texts of the pieces, joined, are the code. */
export function codePieces(code: string, language: string | null): CodePiece[] {
    if (code.length > LONGEST) return [{ kind: 'plain', text: code }];
    const pieces: CodePiece[] = [];
    const lines = code.split('\n');
    const isDiff = language === 'diff' || language === 'patch';
    const runs = isDiff ? [] : highlightLines(code, language);
    lines.forEach((line, index) => {
        // A line break has no colour: it goes on with the piece before it.
        if (index > 0) push(pieces, pieces.at(-1)?.kind ?? 'plain', '\n');
        if (isDiff) push(pieces, kindOfDiffLine(line), line);
        let at = 0;
        for (const { k, n } of runs[index] ?? []) {
            push(pieces, k, line.slice(at, at + n));
            at += n;
        }
    });
    return pieces;
}
