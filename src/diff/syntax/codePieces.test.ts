/*
 * Checks that code is cut into coloured pieces without loss, and that growing code has only its
 * last slice coloured again.
 */
import { expect, test, vi } from 'vitest';
import { codePieces } from './codePieces';
import { highlightLines } from './highlightLines';

// The spy keeps the real function and records its calls, which the test of slices counts.
vi.mock('./highlightLines', { spy: true });

const shown = (code: string, language: string | null) =>
    codePieces(code, language).map(({ kind, text }) => `${kind}:${text}`);

test('pieces join across lines and lose nothing', () => {
    expect(shown('\n// a\n// b\n\nif (x) {}', 'typescript')).toEqual([
        'plain:\n',
        'comment:// a\n// b\n\n',
        'keyword:if',
        'plain: ',
        'punctuation:(',
        'plain:x',
        'punctuation:)',
        'plain: ',
        'punctuation:{}',
    ]);
    expect(shown('@@ -1 +1 @@\n-a\n+b\n c', 'diff')).toEqual([
        'comment:@@ -1 +1 @@\n',
        'removed:-a\n',
        'added:+b\n',
        'plain: c',
    ]);
});

test('very long code stays plain', () => {
    // 30,000 characters are more than the 20,000 that are coloured.
    expect(codePieces('if\n'.repeat(10_000), 'typescript')).toHaveLength(1);
});

test('code that grows is coloured in slices, each finished one once, and a very long line not at all', () => {
    // 2,002 characters, just over the longest slice.
    const long = 'b.'.repeat(1_001);
    const code = `${Array.from({ length: 40 }, (_, line) => `${line}${'.a'.repeat(150)}`).join('\n')}\n${long}\nif`;
    const coloured = vi.mocked(highlightLines);
    // Everything but the last letter comes first, which fills the cache with all slices before the
    // last.
    codePieces(code.slice(0, -1), 'csharp');
    const lengths = coloured.mock.calls.filter(([, language]) => language).map(([slice]) => slice.length);
    expect(Math.max(...lengths)).toBeLessThanOrEqual(2_000);

    coloured.mockClear();
    const pieces = codePieces(code, 'csharp');
    // The long line is not asked for again either, because its plain slice was kept too.
    expect(coloured.mock.calls).toEqual([['if', 'csharp']]);
    expect(pieces.map(({ text }) => text).join('')).toBe(code);
    expect(pieces.find(({ text }) => text.includes(long))?.kind).toBe('plain');
});

test('a slice ends between two paragraphs rather than inside a comment', () => {
    const comment = `/*\n${' * if\n'.repeat(100)} */`;
    // The empty line ends the first slice after 1,801 characters, so the whole comment falls into
    // the second. Cut inside, its "if" could turn into keywords.
    expect(shown(`${'x;\n'.repeat(600)}\n${comment}`, 'typescript').at(-1)).toBe(`comment:${comment}`);
});
