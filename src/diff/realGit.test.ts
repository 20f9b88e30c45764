/*
 * Holds the patch parser, the comparison of two texts and the line counts against real git, run in
 * a throwaway repository. The first test turns seeded random files into two trees, takes git's own
 * counts as the judge and wants the same from the patch and from the texts. It also rebuilds both
 * texts from their hunks and reads patches cut at odd places. The second test checks names and
 * notices where a patch shows no hunk.
 */
import { execFileSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { seededRandom } from '@/utils/seededRandom';
import { buildDiffFromContents, buildDiffFromPatch } from './document/buildDiff';
import type { DiffHunk } from './hunks/hunk';
import { hunksFromContents } from './hunks/hunksFromContents';
import { parsePatch } from './hunks/parsePatch';
import { countContentStats, countPatchStats } from './lineCounts';
import type { DiffFile } from './model';

/**
 * "with blanks b/x.sql" holds the same " b/" that parts the two paths of a "diff --git" line. The
 * double quote, tab, backslash and non-ASCII letters make git write a path in quotes.
 */
const NAMES = [
    'plain.ts',
    'with blanks b/x.sql',
    'a/b/c.lua',
    'quo"te\'s.md',
    'grüße 文件.py',
    'tab\there',
    'back\\slash',
];
/**
 * Behind the sign of a patch, several of these look like its syntax: "-- a/file" removed reads
 * "--- a/file", and "++ b/file" added reads "+++ b/file".
 */
const LINES = [
    ...['-- note', '-- a/file', '++ i', '++ b/file', '--', '++', '@@ -1,2 +1,2 @@', '@@', 'diff --git a/x b/x'],
    ...[
        '\tindented',
        'windows\r',
        '\r',
        '',
        ' ',
        '\\ No newline at end of file',
        'Binary files differ',
        'one',
        'two 🙂',
    ],
];

function openRepository() {
    const folder = mkdtempSync(join(tmpdir(), 'ombrix-diff-'));
    onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
    // With HOME in the new folder and the system settings off, the settings of the machine's user
    // cannot change git's output.
    const env = { PATH: process.env.PATH, HOME: folder, GIT_CONFIG_NOSYSTEM: '1', NODE_ENV: 'test' } as const;
    const git = (...words: string[]) => execFileSync('git', words, { cwd: folder, env, encoding: 'utf8' });
    git('init', '-q');
    /** Makes these the only files, and returns the name of their tree. */
    const snapshot = (files: Map<string, string>) => {
        // The first call finds an empty index, which is an error for "git rm" without
        // --ignore-unmatch.
        git('rm', '-rfq', '--ignore-unmatch', '.');
        for (const [path, text] of files) {
            mkdirSync(dirname(join(folder, path)), { recursive: true });
            writeFileSync(join(folder, path), text);
        }
        git('add', '-A');
        // A tree is written straight from the index, so no commit and no author are needed.
        return git('write-tree').trim();
    };
    return { git, snapshot };
}

function randomEdits(seed: number) {
    const random = seededRandom(seed);
    // Array.from drops the fraction of a length: a draw of 0.5 with at most 40 lines gives 20.5,
    // so 20 lines.
    const someLines = (most: number) =>
        Array.from({ length: random() * (most + 1) }, () => LINES[Math.floor(random() * LINES.length)]!);
    const textOf = (lines: string[]) => lines.join('\n') + (random() < 0.7 ? '\n' : '');
    const [before, after] = [new Map<string, string>(), new Map<string, string>()];
    for (let index = 0; index < 100; index++) {
        const path = `${index}/${NAMES[index % NAMES.length]}`;
        const lines = someLines(40);
        if (random() < 0.9) before.set(path, textOf(lines));
        // A replaced line becomes none, one or two others, which gives removals, changes and
        // insertions.
        if (random() < 0.9) after.set(path, textOf(lines.flatMap((line) => (random() < 0.15 ? someLines(2) : [line]))));
    }
    return { before, after };
}

const side = (hunks: DiffHunk[], number: 'oldNo' | 'newNo') =>
    hunks.flatMap(({ lines }) => lines).flatMap((line) => (line[number] ? [`${line[number]} ${line.text}`] : []));
/**
 * The empty text has no match and so no lines; "a\nb" gives "1 a" and "2 b".
 */
const numbered = (text: string) =>
    (text.match(/[^\n]*\n|[^\n]+/g) ?? []).map((l, at) => `${at + 1} ${l.replace('\n', '')}`);

test.each([1, 2, 3])('random edits read as git reads them, seed %i', (seed) => {
    const { git, snapshot } = openRepository();
    const { before, after } = randomEdits(seed);
    // Without renames each path stands for itself, and --minimal makes git look for the smallest
    // diff, so that its counts can be compared with ours.
    const range = ['--no-renames', '--minimal', snapshot(before), snapshot(after)];
    // With -z, paths come unquoted and each entry ends in a NUL, which leaves an empty last part
    // to drop.
    const judged = git('diff', '--numstat', '-z', ...range)
        .split('\0')
        .slice(0, -1)
        .map((entry) => /^(\d+)\t(\d+)\t(.*)$/s.exec(entry)!)
        .map(([, added, removed, path]) => ({ path: path!, additions: Number(added), deletions: Number(removed) }));
    // Keeps the test from passing on a nearly empty list.
    expect(judged.length).toBeGreaterThan(70);

    const patch = git('diff', ...range);
    const document = buildDiffFromPatch(patch);
    expect(document.files).toMatchObject(judged);
    expect(document).toMatchObject(countPatchStats(patch));

    // So much context puts every line of a changed text into the hunks, so both sides can be
    // rebuilt in full.
    const whole = parsePatch(git('diff', '-U100000', ...range));
    judged.forEach(({ path, ...counts }, index) => {
        const [oldText, newText] = [before.get(path) ?? '', after.get(path) ?? ''];
        expect(countContentStats(oldText, newText), path).toEqual(counts);
        expect(buildDiffFromContents(path, oldText, newText), path).toMatchObject(counts);
        for (const hunks of [whole[index]!.hunks, hunksFromContents(oldText, newText, 100_000)]) {
            expect([side(hunks, 'oldNo'), side(hunks, 'newNo')], path).toEqual([numbered(oldText), numbered(newText)]);
        }
    });

    // Cut anywhere, a patch still shows all that came before the cut.
    const lineTexts = (text: string) => parsePatch(text).flatMap(({ hunks }) => hunks.flatMap(({ lines }) => lines));
    const all = lineTexts(patch);
    for (let end = 1; end < 3000; end += 37) {
        // The last line may be cut in half, so it is not compared.
        const read = lineTexts(patch.slice(0, end)).slice(0, -1);
        expect(read).toEqual(all.slice(0, read.length));
        expect(() => buildDiffFromPatch(patch.slice(end, end + 500))).not.toThrow();
    }
});

test('renamed, binary and empty files keep their names, and git tells what no hunk shows', () => {
    const { git, snapshot } = openRepository();
    const before = snapshot(new Map(Object.entries({ 'a/old name': 'same\n', 'bü d.png': '\0a' })));
    const after = snapshot(new Map(Object.entries({ 'b/new "name"': 'same\n', 'bü d.png': '\0b', 'is b/empty': '' })));
    // Changes the mode in the index alone; the write-tree below then gives a third tree that
    // differs only in that.
    git('update-index', '--chmod=+x', 'is b/empty');
    const { files } = buildDiffFromPatch(
        git('diff', '-M', before, after) + git('diff', after, git('write-tree').trim()),
    );
    const words = ({ rows }: DiffFile) =>
        rows.map((row) => (row.kind === 'message' && 'text' in row ? row.text : row.key));
    // An empty file has no "---" and "+++" lines, so its name stands only in "diff --git". In
    // "a/is b/empty b/is b/empty", 25 characters long, the blank at index 12 is the right one.
    expect(files.map((file) => [file.kind, file.oldPath, file.path, words(file)])).toEqual([
        [
            ...['renamed', 'a/old name', 'b/new "name"'],
            ['similarity index 100%', 'rename from a/old name', 'rename to "b/new \\"name\\""'],
        ],
        ['binary', undefined, 'bü d.png', ['binary']],
        ['added', undefined, 'is b/empty', ['new file mode 100644']],
        ['modified', undefined, 'is b/empty', ['old mode 100644', 'new mode 100755']],
    ]);
});
