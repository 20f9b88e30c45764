import { expect, test } from 'vitest';
import { codePieces } from './codePieces';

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
    expect(codePieces('if\n'.repeat(10_000), 'typescript')).toHaveLength(1);
});
