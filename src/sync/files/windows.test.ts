/*
 * Runs the app's git features against a real repository in a temporary folder that plays drive C:.
 * Both remote calls are replaced, so a command goes from the app's function through the played
 * Windows shell to git, and its output comes back to be parsed. File reads skip the shell and come
 * straight from the disk. Each test starts with a new repository, an emptied file cache and an
 * empty list of sent commands.
 */
import { execFileSync } from 'node:child_process';
import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createWorktree, isWorktreeClean } from '../newSession/places/worktrees';
import { GitStatusSync } from '../ops/gitStatusSync';
import { holdSessions } from '../ops/testing/playedRelay';
import type { GitFileStatus } from '../records';
import { apiSocket } from '../relay/socket/apiSocket';
import { storage } from '../storage/storage';
import { sampleMachine, sampleMetadata, sampleSession } from '../storage/testing/sampleRecords';
import { fetchWorkingCopyFile } from './changes/fetchWorkingCopyFile';
import { getGitStatusFiles } from './gitStatusFiles';
import { cachedFile, loadFile, resolveFileTarget } from './loadFile';
import { prefetchFiles } from './prefetchFiles';
import { getProjectFiles } from './projectFiles';
import { spellListedPath } from './sessionFileLinks';
import { runInWindowsShell } from './testing/windowsShell';

/** A computer whose shell knows git, and nothing of what the app's commands otherwise count on. */

const FOLDER = 'C:\\my app';

/**
 * The real folder that stands for the root of C:, the project's real folder in it, and the
 * commands handed to the shell since the list was last emptied.
 */
let disk = '';
let app = '';
let sent: string[] = [];
/**
 * A function, because the disk changes with each test. HOME and GIT_CONFIG_NOSYSTEM keep the git
 * settings of the computer that runs the tests from changing the results.
 */
const env = () => ({ PATH: process.env.PATH, HOME: disk, GIT_CONFIG_NOSYSTEM: '1', NODE_ENV: 'test' }) as const;
/**
 * "C:\my app" and "/my app" both end up as "my app" on the disk, so tests can name the same
 * project with or without a drive.
 */
const onDisk = (path: string) => join(disk, path.replace(/^C:/, '').replaceAll('\\', '/'));
/**
 * Starts git directly and not through the played shell, so a planted git.cmd does not get in the
 * way of the setup.
 */
const git = (...words: string[]) => execFileSync('git', words, { cwd: app, env: env(), encoding: 'utf8' });
/**
 * The author is given on the command line, since the empty HOME holds no settings for one.
 */
const commit = () => {
    git('add', '--all');
    git('-c', 'user.name=a', '-c', 'user.email=a', 'commit', '--quiet', '--message', 'One');
};
const write = (name: string, text: string) => writeFileSync(join(app, name), text);

beforeEach(() => {
    disk = mkdtempSync(join(tmpdir(), 'ombrix-windows-'));
    app = onDisk(FOLDER);
    mkdirSync(app);
    git('init', '--quiet');
    sent = [];
    // The storage outlives a test, and the next one uses the same session and file names.
    storage.setState({ sessionFileCache: {} });
    holdSessions(sampleSession({ id: 's', metadata: sampleMetadata({ path: FOLDER }) }));
    // Serves both session and machine calls, and ignores which of them was asked for. Whatever is
    // not a file read is taken as a command.
    const answer = async (_: string, method: string, given: unknown) => {
        const { command, cwd, path } = given as { command: string; cwd: string; path: string };
        if (method === 'readFile') return { success: true, content: readFileSync(onDisk(path), 'base64') } as never;
        // Noted before it runs, so a command that fails counts as sent too.
        sent.push(command);
        const outcome = runInWindowsShell(command, { cwd: onDisk(cwd), env: env() });
        return { ...outcome, success: outcome.exitCode === 0 } as never;
    };
    vi.spyOn(apiSocket, 'sessionRPC').mockImplementation(answer);
    vi.spyOn(apiSocket, 'machineRPC').mockImplementation(answer);
});
afterEach(() => rmSync(disk, { recursive: true }));

const listChanges = async () => (await getGitStatusFiles('s'))!.unstagedFiles;
/**
 * Gives the error's text in place of missing content, so that one expectation can cover either
 * result.
 */
const showChange = async (file: GitFileStatus) => {
    const { content, error } = await fetchWorkingCopyFile('s', file, false);
    return content ?? error;
};
/**
 * The order matters: the list is built from left to right, so the cache is read only after loading
 * has finished.
 */
const openFile = async (name: string) => {
    const target = resolveFileTarget('s', spellListedPath(name), FOLDER);
    return [await loadFile(target), cachedFile(target)];
};

it('a working copy on Windows lists its changes with their counts, and each of them opens', async () => {
    write('a.txt', 'one\n');
    git('add', '--all');
    // Nothing is committed yet, so the count has to work without an earlier commit to compare
    // with.
    expect((await getGitStatusFiles('s'))?.stagedFiles).toMatchObject([{ fullPath: 'a.txt', linesAdded: 1 }]);
    commit();
    // Leaves three versions of a.txt: one line committed, two staged, four on disk. Hence one
    // staged line and two unstaged ones below. The untracked new.txt counts 0 lines although it
    // has one.
    write('a.txt', 'one\ntwo\n');
    git('add', '--all');
    write('a.txt', 'one\ntwo\nthree\nfour\n');
    write('new.txt', 'new\n');

    const status = await getGitStatusFiles('s');
    const counts = ({ fullPath, linesAdded }: GitFileStatus) => [fullPath, linesAdded];
    expect(status?.stagedFiles.map(counts)).toEqual([['a.txt', 1]]);
    expect(status?.unstagedFiles.map(counts)).toEqual([
        ['a.txt', 2],
        ['new.txt', 0],
    ]);
    const [changed, added] = status!.unstagedFiles;
    expect(await showChange(changed!)).toMatchObject({ kind: 'patch', patch: expect.stringContaining('+four') });
    expect(await showChange(added!)).toEqual({ kind: 'newFile', contents: 'new\n' });
    expect(await openFile('a.txt')).toMatchObject([
        null,
        { content: 'one\ntwo\nthree\nfour\n', diff: expect.stringContaining('+three') },
    ]);
    // git prints untracked names before tracked ones, which is why new.txt comes first.
    expect((await getProjectFiles('s'))?.files.map(({ fullPath }) => fullPath)).toEqual(['new.txt', 'a.txt']);
});

// Three signs of Windows, each of which has to do by itself: a path with a drive, a home folder
// with one, or the name of the system.
it.each([{ path: FOLDER }, { path: '/my app', homeDir: 'C:\\Users\\ada' }, { path: '/my app', os: 'win32' }])(
    'no look at a project in %j runs a program that lies in it',
    async (metadata) => {
        holdSessions(sampleSession({ id: 's', metadata: sampleMetadata(metadata) }));
        // The played shell looks in the current folder before it finds git, unless the command has
        // set the variable that forbids it. A planted program that does run leaves ran.txt behind.
        for (const name of ['git', 'test', 'true', 'head', 'echo']) write(`${name}.cmd`, 'echo ran> ran.txt');
        write('a.txt', 'one\n');
        // Commits the planted programs as well, so that only a.txt counts as modified and only
        // b.txt as untracked.
        commit();
        write('a.txt', 'two\n');
        write('b.txt', 'new\n');
        const key = storage.getState().getSessionPathKey('s')!;
        expect(await new GitStatusSync().fetchGitStatusForProject('s', key)).toBe(true);
        expect(storage.getState().pathGitStatus[key]).toMatchObject({ modifiedCount: 1, untrackedCount: 1 });
        await prefetchFiles('s', ['a.txt', 'b.txt'], new AbortController().signal);
        for (const file of await listChanges()) await showChange(file);
        await openFile('a.txt');
        await getProjectFiles('s');
        const { worktreePath } = await createWorktree('m', FOLDER);
        expect(await isWorktreeClean('m', worktreePath)).toBe(true);
        expect(existsSync(join(app, 'ran.txt'))).toBe(false);
    },
);

// A double quote would end the quoted name and let calc run, a line break would cut the command
// short, and %PATH% is replaced even within quotes.
it.each(['login.ts" & calc & "', 'a\ncalc', '%PATH%.ts'])('the name %j is no part of a command', async (name) => {
    write('calc.cmd', 'echo ran> ran.txt');
    write(name, 'one\n');
    commit();
    write(name, 'two\n');
    const [file] = await listChanges();
    // Listing the changes needs commands of its own. From here on only those sent for this one
    // file would count.
    sent = [];
    expect(await showChange(file!)).toBe('Failed to fetch diff');
    // The content still arrives, because reading a file passes its path as a value and not within
    // a command line. Only the diff is missing.
    expect(await openFile(name)).toMatchObject([null, { content: 'two\n', diff: null }]);
    expect([sent, existsSync(join(app, 'ran.txt'))]).toEqual([[], false]);
});

// A POSIX shell would act on "$id" and the single quote. Within double quotes this shell gives
// none of these signs a meaning, so the name can be sent.
it('a name with signs that only other shells know shows its changes', async () => {
    const name = "posts.$id it's ^!.tsx";
    write(name, 'one\n');
    commit();
    write(name, 'two\n');
    expect(await showChange((await listChanges())[0]!)).toMatchObject({ patch: expect.stringContaining('+two') });
});

it.each([
    [FOLDER, {}],
    ['/my app', { homeDir: 'C:\\Users\\ada' }],
    ['/my app', { platform: 'win32' }],
])(
    'a new worktree in %s on %j runs no program that lies there, and is nothing that git would add',
    async (folder, computer) => {
        const metadata = { ...sampleMachine().metadata!, ...computer };
        storage.getState().applyMachines([sampleMachine({ id: 'm', metadata })]);
        write('git.cmd', 'echo ran> ran.txt');
        commit();
        expect(await createWorktree('m', folder)).toMatchObject({ success: true });
        // An empty status covers both claims: a ran.txt would be listed as untracked, and so would
        // a worktree's folder that git does not ignore.
        expect(git('status', '--porcelain')).toBe('');
    },
);

// Both versions are plain letters, so only the ending of the name tells that this is a picture.
it('a changed picture, whose old side no answer can hold there, is not called unreadable', async () => {
    write('logo.png', 'old');
    commit();
    write('logo.png', 'new');
    expect(await showChange((await listChanges())[0]!)).toBe('Binary file not shown');
});

it('where git cannot read a repository, its own words tell why', async () => {
    write('.git/index', 'torn');
    // The shell's complaint about an unknown program begins with a quoted name. The pattern allows
    // no single quote before git's words, so such a complaint in front of them fails the test.
    await expect(getGitStatusFiles('s')).rejects.toThrow(/^[^']*index file/);
});
