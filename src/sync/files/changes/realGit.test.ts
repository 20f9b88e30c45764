/*
 * Checks the list of changes, the diffs and the header's summary against real repositories in a
 * temporary folder. `sessionRPC` is mocked so that shell commands run on this computer, and the
 * length of each answer is recorded to show how much would travel to the phone. `review` condenses
 * each changed file into an array of kind, counts and words, and `summary` reads the status from
 * the store. The helpers share `home`, `env`, `answers` and `beforeCall`, which are set anew
 * before each test, so the tests cannot run side by side.
 */
import { execFile, execFileSync } from 'node:child_process';
import {
    chmodSync,
    mkdirSync,
    mkdtempSync,
    readFileSync,
    renameSync,
    rmSync,
    symlinkSync,
    utimesSync,
    writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { WORKTREE_DIR } from '@/constants/protocol';
import { buildDiffFromPatch } from '@/diff/document/buildDiff';
import { GitStatusSync } from '../../ops/gitStatusSync';
import { holdSessions } from '../../ops/testing/playedRelay';
import { apiSocket } from '../../relay/socket/apiSocket';
import { storage } from '../../storage/storage';
import { sampleMetadata, sampleSession } from '../../storage/testing/sampleRecords';
import { getGitStatusFiles } from '../gitStatusFiles';
import type { ImageSides } from './diffListItem';
import { fetchWorkingCopyFile } from './fetchWorkingCopyFile';
import { listChangedFiles, listedItem, workingCopyItem } from './workingCopyItems';

/**
 * A commit needs a name and an address, and the temporary home folder has no git settings that
 * could supply them.
 */
const AS_SOMEBODY = ['-c', 'user.name=a', '-c', 'user.email=a'];

let home: string;
let env: NodeJS.ProcessEnv;
/** The length of each answer. */
let answers: number[];
/** Called with its number before each call of the shell is carried out. If this throws, the call gets no answer. */
let beforeCall: (call: number) => void;

const git = (...words: string[]) =>
    execFileSync('git', words, { cwd: join(home, 'app'), env, encoding: 'utf8', maxBuffer: 1e9 });

function write(files: Record<string, string>): void {
    for (const [name, text] of Object.entries(files)) {
        mkdirSync(dirname(join(home, 'app', name)), { recursive: true });
        writeFileSync(join(home, 'app', name), text);
    }
}

/**
 * Takes in whatever else has changed in the folder, so `commit({})` records changes that a test
 * has made by other means.
 */
function commit(files: Record<string, string>): void {
    write(files);
    git('add', '--all');
    git(...AS_SOMEBODY, 'commit', '--quiet', '--message', 'More');
}

/** What a review of the session's folder shows of each file: git's counts, those of its diff, and what it says. */
async function review(folder = ''): Promise<Record<string, unknown[]>> {
    holdSessions(sampleSession({ id: 's', metadata: sampleMetadata({ path: join(home, 'app', folder) }) }));
    const shown: Record<string, unknown[]> = {};
    for (const file of listChangedFiles(await getGitStatusFiles('s'))) {
        // The counts of `listed` come from git's list and those of `item` from the fetched
        // contents, so a test can see where the two differ.
        const [listed, item] = [listedItem(file), workingCopyItem(await fetchWorkingCopyFile('s', file, false))];
        const { source, image, error, message, additions, deletions } = item;
        // Only a patch has rows to search. For other sources the words can come only from the
        // error and the message.
        const rows =
            source?.kind === 'patch' ? buildDiffFromPatch(source.patch).files.flatMap((each) => each.rows) : [];
        const said = rows.flatMap((row) => (row.kind === 'message' && 'text' in row ? [row.text] : []));
        // An untracked file gets no counts from the list, so its array is one entry shorter:
        // ['added', '+1 -0'].
        const counts = file.status === 'untracked' ? [] : [`+${listed.additions} -${listed.deletions}`];
        // The data address is cut at its comma and decoded, so that a test can compare the old
        // picture as plain text.
        const before = image?.before && [Buffer.from(image.before.split(',')[1]!, 'base64').toString()];
        const words = [error, message, ...said].filter(Boolean);
        shown[item.path] = [item.kind, ...counts, `+${additions} -${deletions}`, ...(before || []), ...words];
    }
    return shown;
}

/** What the header shows of the session's folder. */
async function summary() {
    holdSessions(sampleSession({ id: 's', metadata: sampleMetadata({ path: join(home, 'app') }) }));
    // The outcome is read from the store below, so after a failed sync this returns what an
    // earlier one has left there.
    await new GitStatusSync().getSync('s').invalidateAndAwait();
    return storage.getState().pathGitStatus[`m1:${join(home, 'app')}`];
}

beforeEach(() => {
    home = mkdtempSync(join(tmpdir(), 'ombrix-review-'));
    [answers, beforeCall] = [[], () => {}];
    // With the home folder inside the temporary one, `git config --global` writes there, and the
    // user's own settings have no influence.
    env = { PATH: process.env.PATH, HOME: home, GIT_CONFIG_NOSYSTEM: '1', NODE_ENV: 'test' };
    mkdirSync(join(home, 'app'));
    git('init', '--quiet');
    vi.spyOn(apiSocket, 'sessionRPC').mockImplementation((_, method, given) => {
        const { command, cwd, path } = given as { command: string; cwd: string; path: string };
        // Answers with the whole file in base64 without running a shell, and without calling
        // `beforeCall`.
        if (method === 'readFile') {
            const content = readFileSync(path, 'base64');
            answers.push(content.length);
            return Promise.resolve({ success: true, content });
        }
        return new Promise((resolve) => {
            // This runs inside the promise's executor, so an error thrown here rejects the call,
            // as if no answer had come, and nothing is added to `answers`.
            beforeCall(answers.length + 1);
            execFile('sh', ['-c', command], { cwd, env, maxBuffer: 1e9 }, (error, stdout, stderr) => {
                answers.push(stdout.length);
                // A command that fails still resolves, with its exit code. Only `beforeCall` can
                // make a call reject.
                resolve({ success: !error, exitCode: error ? Number(error.code) : 0, stdout, stderr });
            });
        });
    });
});
afterEach(() => {
    vi.restoreAllMocks();
    rmSync(home, { recursive: true, force: true });
});

const TEXT = 'one\ntwo\nthree\nfour\nfive\n';

// There is no commit to compare with yet, so the staged file has to be counted without one.
it('before the first commit staged files show as what they are', async () => {
    write({ 'a.txt': TEXT, 'b.txt': 'b\n' });
    git('add', 'a.txt');
    expect(await review()).toEqual({ 'a.txt': ['added', '+5 -0', '+5 -0'], 'b.txt': ['added', '+1 -0'] });
});

it.each([
    ['no settings', []],
    ['colours', ['color.ui=always', 'color.diff=always', 'color.status=always']],
    ['other names', ['status.relativePaths=false', 'diff.noprefix=true', 'core.quotepath=true']],
    ['other prefixes', ['diff.mnemonicPrefix=true', 'diff.renames=false']],
    ['other programs', ['diff.submodule=log', 'diff.external=true']],
])('git says the same to a user with %s', async (_, settings) => {
    // Everything lies under src because the review starts in that folder, which makes its paths
    // differ from those at the root of the repository.
    const below = (files: Record<string, string>) =>
        Object.fromEntries(Object.entries(files).map(([name, text]) => [`src/${name}`, text]));
    commit(
        below({ 'both.txt': TEXT, 'old/moved.txt': TEXT, 'pure.txt': 'same\n', 'run.sh': 'go\n', 'grün.txt': 'x\n' }),
    );
    // Git refuses to clone a submodule from a local path unless the file protocol is allowed. The
    // submodule is a clone of this very repository.
    git('-c', 'protocol.file.allow=always', 'submodule', '--quiet', 'add', join(home, 'app'), 'src/vendor');
    commit({});
    // Applied only after the setup, so the settings can affect nothing but the changes below and
    // the review.
    for (const setting of settings) git('config', '--global', ...(setting.split('=') as [string, string]));

    write({ 'src/both.txt': TEXT.replace('one', '1') });
    mkdirSync(join(home, 'app/src/new'));
    for (const [from, to] of [
        ['old/moved.txt', 'new/moved.txt'],
        ['pure.txt', 'clean.txt'],
    ] as const) {
        renameSync(join(home, 'app/src', from), join(home, 'app/src', to));
    }
    write({ 'src/new/moved.txt': `${TEXT}six\n` });
    git('add', '--all');
    // both.txt now has one staged change and a different one on top, both in the same line. The
    // review must show a single change from 'one' to 'I', hence +1 -1.
    write({ 'src/both.txt': TEXT.replace('one', 'I'), 'src/grün.txt': 'y\n' });
    chmodSync(join(home, 'app/src/run.sh'), 0o755);
    // A new commit inside the submodule changes the commit that the outer repository sees, which
    // its diff shows as one line replaced.
    execFileSync('git', [...AS_SOMEBODY, 'commit', '-q', '--allow-empty', '-m', 'x'], {
        cwd: join(home, 'app/src/vendor'),
        env,
    });
    // The names are relative to src, while the words that git prints about a rename keep the path
    // from the root.
    expect(await review('src')).toEqual({
        'both.txt': ['modified', '+1 -1', '+1 -1'],
        'clean.txt': [
            ...['renamed', '+0 -0', '+0 -0', 'similarity index 100%'],
            ...['rename from src/pure.txt', 'rename to src/clean.txt'],
        ],
        'grün.txt': ['modified', '+1 -1', '+1 -1'],
        'new/moved.txt': ['renamed', '+1 -0', '+1 -0', 'rename from src/old/moved.txt'],
        'run.sh': ['modified', '+0 -0', '+0 -0', 'old mode 100644', 'new mode 100755'],
        vendor: ['modified', '+1 -1', '+1 -1'],
    });
});

it('who only looks leaves the index to the agent, also where a file was written anew without a change', async () => {
    commit({ 'a.txt': TEXT, 'b.txt': TEXT });
    // A changed time with the same contents would tempt git to refresh its index file. The file
    // must neither be listed nor cause that write.
    utimesSync(join(home, 'app/a.txt'), 1, 1);
    write({ 'b.txt': 'one\n' });
    const index = () => readFileSync(join(home, 'app/.git/index'), 'base64');
    const before = index();
    expect(await review()).toEqual({ 'b.txt': ['modified', '+0 -4', '+0 -4'] });
    expect(await summary()).toMatchObject({ linesRemoved: 4 });
    // Compared as a boolean, so a failure does not print the whole index.
    expect(index() === before).toBe(true);
});

it('for the summary the computer counts files and lines, or the phone where their shell cannot', async () => {
    const changed = (text: string) =>
        Object.fromEntries(Array.from({ length: 98 }, (_, at) => [`changed/${at}`, text]));
    commit({ 'a.txt': TEXT, 'b.txt': TEXT, 'c.txt': TEXT, 'both.txt': 'one\n', 'a.bin': 'a\0', ...changed('one\n') });
    git('branch', 'theirs');
    commit({ 'both.txt': 'ours\n' });
    git('checkout', '--quiet', 'theirs');
    commit({ 'both.txt': 'theirs\n' });
    // Both branches have changed both.txt, so the merge has to stop and leaves a conflict for the
    // summary to deal with.
    expect(() => git(...AS_SOMEBODY, 'merge', 'master')).toThrow();
    git('mv', 'b.txt', 'moved.txt');
    rmSync(join(home, 'app/c.txt'));
    // These four names and 996 plain ones make the 1,000 untracked files expected below. The line
    // break in the first would spoil a count that takes each line for a file.
    const names = ['two\nlines', '? q', '.', 'ü', ...Array.from({ length: 996 }, (_, at) => `packages/${at}`)];
    write({ ...Object.fromEntries(names.map((name) => [`new/_${name}`, ''])), 'a.txt': 'one\n', 'moved.txt': 'b\n' });
    write({ 'a.bin': 'b\0', ...changed('two\n') });

    const counted = await summary();
    expect(counted).toMatchObject({ branch: 'theirs', stagedCount: 2, modifiedCount: 101, untrackedCount: 1_000 });
    // A list of 1,000 names could not be this short, so the counting must have happened on the
    // computer.
    expect(Math.max(...answers)).toBeLessThan(200);
    // A path with nothing but `sh` and `git` takes away the other programs that a shell could
    // count with.
    const tools = join(home, 'tools');
    mkdirSync(tools);
    for (const tool of ['sh', 'git']) {
        symlinkSync(execFileSync('which', [tool], { encoding: 'utf8' }).trim(), join(tools, tool));
    }
    env.PATH = tools;
    // Both ways of counting must agree in everything except the time of the update.
    const expected = { ...counted, lastUpdatedAt: expect.any(Number) };
    expect(await summary()).toEqual(expected);
    // The earlier answers were all below 200, so this long one belongs to the second summary,
    // where the list itself is sent to the phone.
    expect(Math.max(...answers)).toBeGreaterThan(10_000);

    // A failure stays one, and leaves what was known.
    vi.spyOn(console, 'error').mockReturnValue();
    // Git cannot read this index and fails. The summary must then keep the counts from before
    // instead of showing none.
    writeFileSync(join(home, 'app/.git/index'), 'broken');
    expect(await summary()).toEqual(expected);
    expect(console.error).toHaveBeenCalled();
});

it('a moved file counts as many lines as its diff has, whatever it is called and however little of it is left', async () => {
    // Git puts names with quotes, tabs or backslashes in quotes and escapes them, and ' => ' is
    // also what it writes between the two names of a move.
    const names = ['say "q".txt', 'tab\t.txt', 'back\\slash.txt', 'a => b.txt', 'short.txt', 'half.txt'];
    commit(Object.fromEntries(names.map((name) => [`old/${name}`, TEXT])));
    mkdirSync(join(home, 'app/new'));
    for (const name of names) git('mv', `old/${name}`, `new/${name}`);
    write(Object.fromEntries(names.map((name) => [`new/${name}`, `${TEXT}six\n`])));
    // Three of the five lines stay and two are replaced, which gives +2 -2.
    write({ 'new/half.txt': 'one\ntwo\nthree\n4\n5\n' });
    git('add', '--all');
    // Written after staging, so the move is known from the index while hardly anything of the old
    // text is left. The whole file then counts as replaced: six lines in, five out.
    write({ 'new/short.txt': 'one\n2\n3\n4\n5\n6\n' });
    const shown = await review();
    // A move that was not recognised would show as two files, one deleted and one added.
    expect(Object.keys(shown)).toHaveLength(names.length);
    for (const [name, [kind, listed, inDiff]] of Object.entries(shown)) {
        const changed = name === 'new/short.txt' ? '+6 -5' : name === 'new/half.txt' ? '+2 -2' : '+1 -0';
        expect([name, kind, listed, inDiff]).toEqual([name, 'renamed', changed, changed]);
    }
});

it('a moved picture has its old side, also where the repository holds only a pointer to it', async () => {
    // The repository stores the picture in capitals, and checking it out turns them back. Seeing
    // 'a picture' in small letters proves that the old side went through the second filter.
    git('config', 'filter.store.clean', 'tr a-z A-Z');
    git('config', 'filter.store.smudge', 'tr A-Z a-z');
    commit({ '.gitattributes': '*.png filter=store\n', 'a.png': 'a picture' });
    git('mv', 'a.png', 'b.png');
    expect(await review()).toEqual({ 'b.png': ['renamed', '+0 -0', '+0 -0', 'a picture'] });
});

/** Each change with what a review shows of it. A review never says that nothing has changed. */
it.each<[string, () => void, Record<string, unknown[]>]>([
    [
        'a new folder that is a repository of its own, but not the worktrees of this one',
        () => {
            // Three repositories are created but two are expected, since the one below
            // `WORKTREE_DIR` must not be listed.
            for (const folder of ['my-app', 'libs/other', `${WORKTREE_DIR}/calm-ocean`]) {
                mkdirSync(join(home, 'app', folder), { recursive: true });
                git('init', '--quiet', folder);
            }
        },
        {
            'libs/other/': ['added', '+0 -0', 'This folder is a repository of its own'],
            'my-app/': ['added', '+0 -0', 'This folder is a repository of its own'],
        },
    ],
    [
        'what is staged and no longer in the folder',
        () => {
            write({ 'a.txt': TEXT.replace('one', '1'), 'new.txt': 'new\n' });
            git('add', '--all');
            // The folder now matches the last commit again, so a comparison of these two would
            // show nothing. The staged change has to be shown instead.
            write({ 'a.txt': TEXT });
            rmSync(join(home, 'app/new.txt'));
        },
        { 'a.txt': ['modified', '+1 -1', '+1 -1'], 'new.txt': ['added', '+1 -0', '+1 -0'] },
    ],
    [
        'what was taken out of git and is in the folder, written anew or as it was',
        () => {
            // `git rm` deletes the files as well, so both are written again. They are then in the
            // last commit and in the folder, but not in the index.
            git('rm', '--quiet', 'a.txt', 'a.nb');
            write({ 'a.txt': TEXT.replace('one', '1'), 'a.nb': 'one\n' });
        },
        { 'a.txt': ['modified', '+0 -0', '+1 -1'], 'a.nb': ['modified', '+0 -0', '+0 -1'] },
    ],
    [
        'a deleted file whose name a folder has taken without the files of that folder',
        () => {
            // The path a.txt now also matches everything below the new folder. The diff of the
            // deleted file must hold its five removed lines and not the line of a.txt/new.txt.
            rmSync(join(home, 'app/a.txt'));
            write({ 'a.txt/new.txt': 'new\n' });
            git('add', '--all');
        },
        { 'a.txt': ['deleted', '+0 -5', '+0 -5'], 'a.txt/new.txt': ['added', '+1 -0', '+1 -0'] },
    ],
    [
        'a file whose filter for reading drops the change',
        () => {
            // The program `true` prints nothing, so both versions look empty once they have gone
            // through it. The expected +1 -1 needs a diff that does not use this filter.
            git('config', 'diff.short.textconv', 'true');
            write({ 'a.nb': 'two\n' });
        },
        { 'a.nb': ['modified', '+1 -1', '+1 -1'] },
    ],
    [
        'a new file in a submodule',
        () => {
            git('-c', 'protocol.file.allow=always', 'submodule', '--quiet', 'add', join(home, 'app'), 'vendor');
            // The outer repository records only the submodule's commit, so new.txt stays untracked
            // inside it.
            commit({ 'vendor/new.txt': 'new\n' });
        },
        { vendor: ['modified', '+0 -0', '+1 -1'] },
    ],
    [
        'a file whose name is in another encoding',
        () => {
            // In latin1 the é is the single byte E9, which is not valid UTF-8 here. The name
            // arrives with a replacement character and no longer leads to the file, so the counts
            // are shown with an error.
            const name = Buffer.from(join(home, 'app/caf\xe9'), 'latin1');
            writeFileSync(name, 'one\n');
            commit({});
            writeFileSync(name, 'two\n');
        },
        { 'caf\uFFFD': ['modified', '+1 -1', '+1 -1', 'Failed to read file'] },
    ],
    [
        'a conflict that leaves the file as it was',
        () => {
            git('branch', 'theirs');
            commit({ 'a.txt': TEXT.replace('one', '1') });
            git('checkout', '--quiet', 'theirs');
            // One branch deletes the file that the other has changed. Git keeps the changed
            // version in the folder, so it equals the last commit and only the conflict is left to
            // report.
            git('rm', '--quiet', 'a.txt');
            commit({});
            git('checkout', '--quiet', '-');
            expect(() => git(...AS_SOMEBODY, 'merge', 'theirs')).toThrow();
        },
        { 'a.txt': ['modified', '+0 -0', '+0 -0', '* Unmerged path a.txt'] },
    ],
    [
        'a new link to a file, to a folder and to nothing',
        () => {
            symlinkSync('a.txt', join(home, 'app/file'));
            symlinkSync('..', join(home, 'app/folder'));
            // U+202E turns the direction of what follows, so 'gnp.exe' would read as 'exe.png'.
            // The expected text has a visible mark in its place.
            symlinkSync('gone/\u202Egnp.exe', join(home, 'app/lost'));
        },
        {
            file: ['added', '+0 -0', 'Symbolic link to a.txt'],
            folder: ['added', '+0 -0', 'Symbolic link to ..'],
            lost: ['added', '+0 -0', 'Symbolic link to gone/\uFFFDgnp.exe'],
        },
    ],
])('shows %s', async (_, change, expected) => {
    // The attribute has no effect until a case configures the driver 'short'.
    commit({ 'a.txt': TEXT, 'a.nb': 'one\n', '.gitattributes': '*.nb diff=short\n' });
    change();
    expect(await review()).toEqual(expected);
});

it('of a new file that is too large nothing is fetched', async () => {
    commit({ 'a.txt': TEXT });
    // One byte above `MAX_GIT_PREVIEW_BYTES`.
    write({ 'new.log': 'x'.repeat(524_289) });
    const words = 'This file is too large to preview on the phone.';
    expect(await review()).toEqual({ 'new.log': ['added', '+0 -0', words] });
    // The contents alone would be more than 500,000 characters long, so they cannot have been
    // sent.
    expect(Math.max(...answers)).toBeLessThan(1_000);
});

it('a long patch comes in pieces, goes on after a lost line, and does not come again while it is the same', async () => {
    // The apostrophe, the bracket and the dollar sign all mean something to a shell, so the name
    // works only if it is quoted correctly.
    const name = "it's ) $HOME.txt";
    // Each line has 12 bytes, about 720,000 in all, and the characters of three bytes may be split
    // where one piece ends and the next begins.
    const rest = 'same 漢字\n'.repeat(60_000);
    commit({ [name]: `one\n${rest}` });
    write({ [name]: `two\n${rest}` });
    await review();
    const [file] = listChangedFiles(await getGitStatusFiles('s'));
    // The context is larger than the file, so git prints all of it in one hunk.
    const whole = () => git('diff', '-U100000', name);
    async function load(isWhole = true, signal?: AbortSignal) {
        // Emptied for each load, which also makes the numbers given to `beforeCall` start at 1
        // again.
        answers = [];
        const { content, isSilence } = await fetchWorkingCopyFile('s', file!, isWhole, signal);
        return { patch: content?.kind === 'patch' ? content : undefined, isSilence };
    }

    // A short patch takes only one answer.
    expect((await load(false)).patch?.patch).toContain('+two');
    expect(answers).toHaveLength(1);

    // The first three calls are answered. What they brought must be kept, because the later load
    // may not need all five answers.
    beforeCall = (call) => {
        if (call >= 4) throw new Error('No answer');
    };
    expect(await load()).toEqual({ patch: undefined, isSilence: true });
    // No more pieces are asked for once the screen has been left.
    const leaving = new AbortController();
    // The call that is already under way still gets its answer, which is the single one counted
    // below.
    beforeCall = () => leaving.abort();
    await load(true, leaving.signal);
    expect(answers).toHaveLength(1);
    beforeCall = () => {};
    const { patch } = await load();
    // Less than the version and all four pieces.
    expect([patch?.patch === whole(), answers.length < 5]).toEqual([true, true]);
    expect(Math.max(...answers)).toBeLessThan(300_000);
    // Not only an equal patch but the same object, after a single answer.
    expect([(await load()).patch === patch, answers.length]).toEqual([true, 1]);

    write({ [name]: `three\n${rest}` });
    // The file changes while its pieces are being fetched. Pieces of 'three' and 'four' must not
    // be joined, so the result has to equal git's diff at the end.
    beforeCall = (call) => {
        if (call === 3) write({ [name]: `four\n${rest}` });
    };
    expect((await load()).patch?.patch === whole()).toBe(true);
    expect(whole()).toContain('+four');
});

it('a long picture comes in pieces, too, and of an open one only the side that has changed comes again', async () => {
    // 120,000 numbers of four bytes make 480,000 bytes, which is about 640,000 characters in
    // base64. Another seed gives other contents of the same length.
    const picture = (seed: number) => Buffer.from(Uint32Array.from({ length: 120_000 }, (_, at) => at * seed).buffer);
    const put = (seed: number) => writeFileSync(join(home, 'app/a.png'), picture(seed));
    put(3);
    commit({});
    put(5);
    holdSessions(sampleSession({ id: 's', metadata: sampleMetadata({ path: join(home, 'app') }) }));
    const [file] = listChangedFiles(await getGitStatusFiles('s'));
    async function load() {
        answers = [];
        return workingCopyItem(await fetchWorkingCopyFile('s', file!, false)).image;
    }
    const address = (seed: number) => `data:image/png;base64,${picture(seed).toString('base64')}`;
    const shows = (image: ImageSides | undefined, before: number, after: number) =>
        image?.before === address(before) && image.after === address(after);

    const first = await load();
    expect([shows(first, 3, 5), answers.length, Math.max(...answers) < 300_000]).toEqual([true, 8, true]);
    put(7);
    const second = await load();
    // Three answers fewer than the first time, since the old side has not changed. When neither
    // side has, another three fall away and two are left.
    expect([shows(second, 3, 7), answers.length]).toEqual([true, 5]);
    expect([shows(await load(), 3, 7), answers.length]).toEqual([true, 2]);
});
