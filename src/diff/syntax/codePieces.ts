import { highlightLines, type SyntaxKind } from './highlightLines';

export type CodeKind = SyntaxKind | 'added' | 'removed';

/** A stretch of code in one colour. It may hold line breaks. */
interface CodePiece {
    kind: CodeKind;
    text: string;
}

/** Colouring takes time and a view for each piece: longer code stays plain. */
const LONGEST = 20_000;
/**
 * Code is coloured in slices, because a grammar's time can grow with the square of the text. A longer line stays plain.
 */
const LONGEST_SLICE = 2_000;
/** Enough for several blocks of the longest code. */
const KEPT_SLICES = 64;

/**
 * The coloured slices that have more code behind them, by language and text, oldest first. When code grows at its end,
 * only its last slice is coloured again.
 */
const finished = new Map<string, CodePiece[]>();

function kindOfDiffLine(line: string): CodeKind {
    if (line.startsWith('@@')) return 'comment';
    return line.startsWith('+') ? 'added' : line.startsWith('-') ? 'removed' : 'plain';
}

function push(pieces: CodePiece[], kind: CodeKind, text: string): void {
    const last = pieces.at(-1);
    if (last?.kind === kind) last.text += text;
    else if (text) pieces.push({ kind, text });
}

function colour(slice: string, language: string | null): CodePiece[] {
    const pieces: CodePiece[] = [];
    const isDiff = language === 'diff' || language === 'patch';
    const runs = isDiff ? [] : highlightLines(slice, slice.length > LONGEST_SLICE ? null : language);
    slice.split('\n').forEach((line, index) => {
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

function colourOnce(slice: string, language: string | null): CodePiece[] {
    const key = `${language}\n${slice}`;
    const pieces = finished.get(key) ?? colour(slice, language);
    finished.delete(key);
    finished.set(key, pieces);
    if (finished.size > KEPT_SLICES) finished.delete(finished.keys().next().value!);
    return pieces;
}

/** Where the slice that begins at `start` ends: after whole lines, and at the same place when more code is appended. */
function sliceEnd(code: string, start: number): number {
    if (code.length - start <= LONGEST_SLICE) return code.length;
    const room = code.slice(start, start + LONGEST_SLICE);
    // A comment or string that is cut in two loses its colours. Few go on after an empty line with unindented text
    // below it.
    const paragraph = [...room.matchAll(/\n\n(?=\S)/g)].at(-1)?.index ?? 0;
    if (paragraph > LONGEST_SLICE / 2) return start + paragraph + 2;
    if (room.includes('\n')) return start + room.lastIndexOf('\n') + 1;
    return code.indexOf('\n', start) + 1 || code.length;
}

/** Code cut where its colour changes. The texts of the pieces, joined, are the code. */
export function codePieces(code: string, language: string | null): CodePiece[] {
    if (code.length > LONGEST) return [{ kind: 'plain', text: code }];
    const pieces: CodePiece[] = [];
    for (let start = 0; start < code.length; ) {
        const end = sliceEnd(code, start);
        const colourSlice = end < code.length ? colourOnce : colour;
        for (const { kind, text } of colourSlice(code.slice(start, end), language)) push(pieces, kind, text);
        start = end;
    }
    return pieces;
}
