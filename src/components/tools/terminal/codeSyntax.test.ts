/*
 * Checks which texts get a highlighting job, how runs become spans, and how spans are dealt out to
 * pieces, with made-up runs in place of a highlighter.
 */
import { expect, test } from 'vitest';
import type { SyntaxRun } from '@/diff/syntax/highlightLines';
import { textPieces } from '@/utils/strings/textPieces';
import { codeSyntaxSpans, planCodeSyntax, spansByPiece } from './codeSyntax';

/**
 * Takes one list of runs per line. The text has to be within the limits, or there is no first
 * entry to read.
 */
const spansOf = (text: string, runs: SyntaxRun[][]) =>
    codeSyntaxSpans(planCodeSyntax(text, 'bash')[0]!.input, {
        status: 'highlighted',
        result: { status: 'highlighted', runs, computeMs: 0 },
    });
const keyword = (n: number): SyntaxRun => ({ k: 'keyword', n });

test('only a text within the limits is coloured', () => {
    // In turn: 2000 lines pass, 2001 do not, one line of 2001 characters is too long, 128,100
    // characters are too many in all, and an empty text needs no job.
    const texts = ['\n'.repeat(1999), '\n'.repeat(2000), 'a'.repeat(2001), `${'a'.repeat(99)}\n`.repeat(1281), ''];
    expect(texts.map((text) => planCodeSyntax(text, 'bash').length)).toEqual([1, 0, 0, 0, 0]);
});

test('spans hold the whole text, whatever the runs cover', () => {
    // The run of 9 is cut at the end of `fi`, and `end` has no runs, so it joins the plain line
    // break.
    expect(spansOf('if a\nfi\nend', [[keyword(1), keyword(1)], [keyword(9)]])).toEqual([
        { t: 'if', k: 'keyword' },
        { t: ' a\n', k: 'plain' },
        { t: 'fi', k: 'keyword' },
        { t: '\nend', k: 'plain' },
    ]);
    expect(spansOf('a', [])).toBeNull();
    // A thousand letters and a thousand line breaks make 2000 spans, just allowed. One more letter
    // makes 2001.
    const runs = Array(1001).fill([keyword(1)]);
    expect(spansOf('a\n'.repeat(1000), runs)).toHaveLength(2000);
    expect(spansOf(`${'a\n'.repeat(1000)}a`, runs)).toBeNull();
});

test('the pieces of a long coloured text lose nothing', () => {
    const text = Array.from({ length: 900 }, (_, line) => (line % 7 ? `if ${line} `.padEnd(60, '.') : '')).join('\n');
    const pieces = textPieces(text);
    const dealt = spansByPiece(spansOf(text, Array(900).fill([keyword(2)]))!, pieces);
    // Makes sure that the text really was divided, or the comparison would prove little.
    expect(pieces.length).toBeGreaterThan(3);
    expect(dealt.map((spans) => spans.map(({ t }) => t).join(''))).toEqual(pieces);
    expect(new Set(dealt.flat().flatMap(({ t, k }) => (k === 'keyword' ? t : [])))).toEqual(new Set(['if']));
});
