/*
 * Checks the bundled program that the background runtime gets, not the modules that it is made
 * from. The text is built once, run in an empty context, and then spoken to in JSON alone. Its
 * answers are compared with highlightHunk on the main thread, so a grammar that is missing from
 * the bundle or acts differently there shows up. The last test looks at the syntax of the text
 * itself.
 */
import { runInNewContext } from 'node:vm';
import { expect, test } from 'vitest';
import { highlightHunk } from '../syntax/highlightHunk';
import type { SyntaxInput, SyntaxResult } from './job';

/**
 * The program is the body of a function, and what it returns is the job. Hence it is called once
 * through new Function, and the job is kept for all the tests.
 */
const program: string = require('../../../scripts/syntaxProgram.cjs').buildSyntaxProgram();
/** Runs the program with nothing but the language's own globals, as on the phone. */
const job: (input: string) => string = runInNewContext('new Function(program)()', { program });
const colour = (input: SyntaxInput): SyntaxResult => JSON.parse(job(JSON.stringify(input)));

/**
 * One short line for each language. It must hold something that its grammar colours, since the
 * test below refuses a first line that is wholly plain.
 */
const SAMPLES = {
    javascript: 'const a = /x/.test(`b`); // c',
    jsx: 'return <A b="c">{d}</A>;',
    typescript: 'type A = keyof B<string>;',
    tsx: 'const a: B = <C d={1} />;',
    json: '{ "a": [1, null] }',
    python: 'def a(b): return f"{b}"',
    ruby: 'def a(b) = "#{b}"',
    go: 'func a() error { return nil }',
    rust: 'fn a() { println!("b"); }',
    java: 'public class A extends B {}',
    kotlin: 'fun a() = "$b"',
    swift: 'guard let a = b else { return }',
    objectivec: '@interface A : NSObject',
    c: '#include <stdio.h>',
    cpp: 'template <class A> void b();',
    csharp: 'public async Task<int> A() => 1;',
    php: '<?php echo "$a"; ?>',
    bash: 'for a in $B; do echo "$a"; done',
    'shell-session': '$ echo "a"',
    powershell: 'Get-Item -Path $a',
    sql: 'SELECT a FROM b; -- c',
    css: 'a:hover { color: #fff; }',
    scss: '@mixin a { b: $c; }',
    less: '.a { .b(); c: @d; }',
    markup: '<a href="b">&amp;</a>',
    markdown: '# A [b](c)',
    yaml: 'a: [true, 1] # b',
    toml: 'a = "b"',
    ini: '[a] ; b',
    docker: 'FROM a AS b',
    makefile: 'a: $(B)',
    cmake: 'project(a VERSION 1)',
    graphql: 'query A { b(c: 1) }',
    protobuf: 'message A { int32 b = 1; }',
    hcl: 'variable "a" { b = 1 }',
    dart: 'final a = await b();',
    lua: 'local a = 1 -- b',
    elixir: 'def a, do: :b',
    scala: 'case class A(b: Int)',
    haskell: 'data A = B Int',
    perl: 'my $a = qw(b);',
    r: 'a <- function(b) NULL',
    zig: 'pub fn a() void {}',
    nim: 'proc a(): int = 1',
    erlang: 'a(B) -> {ok, B}.',
};

test.each(Object.entries(SAMPLES))('the worker colours %s as the main thread does', (language, text) => {
    // The removed line starts with an extra quote, so the old side differs from the new one, and a
    // mix-up of the two sides would change the runs.
    const lines = (['ctx', 'del', 'add'] as const).map((type) => ({ type, text: type === 'del' ? `"${text}` : text }));
    const { status, runs } = colour({ language, lines });
    expect([status, runs]).toEqual(['highlighted', highlightHunk(lines, language)]);
    // Equal results are not enough: if neither side had the grammar, both could be plain and still
    // agree.
    expect(runs[0]?.some(({ k }) => k !== 'plain')).toBe(true);
});

test('a language without a grammar, and code of too many pieces, stay plain', () => {
    // The answer still has one list for each line, though it is empty.
    expect(colour({ language: 'diff', lines: [{ type: 'ctx', text: '+a' }] })).toMatchObject({
        status: 'unsupported',
        runs: [[]],
    });
    // Thirty lines of 1000 characters, where each digit and each comma is a piece of its own:
    // about 30000 runs against a limit of 20000. Lines and characters stay within their own
    // limits, so the runs decide.
    const lines = Array(30).fill({ type: 'add', text: '1,'.repeat(500) });
    expect(colour({ language: 'json', lines }).status).toBe('limited');
});

test('the program declares nothing that the phone would share between the turns of a loop', () => {
    const { parseSync, traverse } = require('@babel/core');
    const kinds = new Set<string>();
    // Wrapped in a function because the program returns at its top level, which does not parse on
    // its own. The configuration of the project is left out, so that the text is read as it
    // stands.
    traverse(parseSync(`function job() {${program}}`, { configFile: false }), {
        VariableDeclaration: ({ node }: { node: { kind: string } }) => void kinds.add(node.kind),
    });
    // A let or const in a loop is a new variable in each turn, and closures rely on that. With var
    // there is one for the whole function by the rules of the language, so the phone cannot
    // differ.
    expect([...kinds]).toEqual(['var']);
});
