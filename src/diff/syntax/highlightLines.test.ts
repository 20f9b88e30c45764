/*
 * Checks how text becomes coloured runs and how the words of a code fence become a language name.
 * `shown` lays the run lengths back over the text, so a wrong length appears as wrong text in the
 * comparison.
 */
import { expect, test } from 'vitest';
import { fenceLanguage } from './fenceLanguage';
import { hasGrammar } from './grammars';
import { highlightLines } from './highlightLines';

/** Writes each run like "keyword:const", so that a case shows colours and text together. */
function shown(text: string, language: string | null): string[][] {
    const lines = text.split('\n');
    return highlightLines(text, language).map((runs, index) => {
        // Runs hold only lengths, so the offset is summed up: after `const` (5) the run ` a ` (3)
        // is the slice from 5 to 8.
        let at = 0;
        return runs.map(({ k, n }) => {
            at += n;
            return `${k}:${lines[index]?.slice(at - n, at)}`;
        });
    });
}

// A comment over two lines is split at the line break. `b` is a string because the interpolation
// has no kind of its own and takes that of the template around it.
test('code is coloured line by line', () => {
    expect(shown(`/* one\ntwo */\n\nconst a = \`x\${b}\`;`, 'typescript')).toEqual([
        ['comment:/* one'],
        ['comment:two */'],
        [],
        [
            'keyword:const',
            'plain: a ',
            'operator:=',
            'plain: ',
            'string:`x',
            'punctuation:${',
            'string:b',
            'punctuation:}',
            'string:`',
            'punctuation:;',
        ],
    ]);
});

// `toString` is a member of plain objects and must not pass for a grammar. The last two cases
// exceed a limit of 1000: a word of 1001 letters, and 200 times 6 = 1200 characters of values
// between parentheses.
test.each([
    ['', 'typescript', [[]]],
    ['a\n', 'typescript', [['plain:a'], []]],
    ['+ a\n\n- b', 'diff', [['plain:+ a'], [], ['plain:- b']]],
    ['const', 'toString', [['plain:const']]],
    ['const', null, [['plain:const']]],
    // Colouring these would take seconds.
    [`const ${'a'.repeat(1001)}`, 'typescript', [[`plain:const ${'a'.repeat(1001)}`]]],
    [`$a: (${'b: 1, '.repeat(200)});`, 'scss', [[`plain:$a: (${'b: 1, '.repeat(200)});`]]],
])('%j in %s', (text, language, expected) => {
    expect(shown(text, language)).toEqual(expected);
});

test('long comments and selectors leave a style sheet its colours', () => {
    // Both texts have 1200 characters, yet the sheet stays readable: comments are cut out before
    // measuring, and of the selector's part only `{ color: red`, 12 characters, counts.
    const [comment, selector] = ['words '.repeat(200), '.a, '.repeat(300)];
    const colours = highlightLines(`/* ${comment}*/\n// ${comment}\n${selector}.b { color: red; }`, 'scss').flat();
    expect(colours.map(({ k }) => k)).toEqual(expect.arrayContaining(['comment', 'type', 'attr']));
});

test('every language loads its grammar', () => {
    const languages =
        'javascript jsx typescript tsx json python ruby go rust java kotlin swift objectivec c cpp csharp php bash shell-session powershell sql css scss less markup markdown yaml toml ini docker makefile cmake graphql protobuf hcl dart lua elixir scala haskell perl r zig nim erlang';
    // What remains are the names without a grammar, so a failure tells which ones.
    expect(languages.split(' ').filter((language) => !hasGrammar(language))).toEqual([]);
});

// Only the first word counts, in any case and without options in braces; an unknown name passes
// through unchanged.
test.each([
    ['TS', 'typescript'],
    ['ts title="a.ts"', 'typescript'],
    ['js{1,3}', 'javascript'],
    ['c++', 'cpp'],
    ['python', 'python'],
    ['klingon', 'klingon'],
    [null, null],
])('the fence %s means %s', (words, expected) => {
    expect(fenceLanguage(words)).toBe(expected);
});
