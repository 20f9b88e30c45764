import { execFileSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { holdSessions } from '../ops/testing/playedRelay';
import type { GitFileStatus } from '../records';
import { apiSocket } from '../relay/socket/apiSocket';
import { sampleMetadata, sampleSession } from '../storage/testing/sampleRecords';
import { fetchWorkingCopyFile } from './changes/fetchWorkingCopyFile';
import { getGitStatusFiles } from './gitStatusFiles';
import { cachedFile, loadFile, resolveFileTarget } from './loadFile';
import { getProjectFiles } from './projectFiles';
import { runInWindowsShell } from './testing/windowsShell';

/** A computer whose shell knows git, and nothing of what the app's commands otherwise count on. */

const home = mkdtempSync(join(tmpdir(), 'ombrix-windows-'));
const app = join(home, 'my app');
const env = { PATH: process.env.PATH, HOME: home, GIT_CONFIG_NOSYSTEM: '1', NODE_ENV: 'test' } as const;
const git = (...words: string[]) => execFileSync('git', words, { cwd: app, env, encoding: 'utf8' });

beforeAll(() => {
    mkdirSync(app);
    git('init', '--quiet');
    writeFileSync(join(app, 'a.txt'), 'one\n');
    git('add', '--all');
    holdSessions(sampleSession({ id: 's', metadata: sampleMetadata({ path: app }) }));
    vi.spyOn(apiSocket, 'sessionRPC').mockImplementation(async (_, method, given) => {
        const { command, cwd, path } = given as { command: string; cwd: string; path: string };
        if (method === 'readFile') return { success: true, content: readFileSync(path, 'base64') } as never;
        const outcome = runInWindowsShell(command, { cwd, env });
        return { ...outcome, success: outcome.exitCode === 0, stderr: '' } as never;
    });
});
afterAll(() => rmSync(home, { recursive: true }));

it('a working copy on Windows lists its changes with their counts, and each of them opens', async () => {
    expect((await getGitStatusFiles('s'))?.stagedFiles).toMatchObject([{ fullPath: 'a.txt', linesAdded: 1 }]);
    git('-c', 'user.name=a', '-c', 'user.email=a', 'commit', '--quiet', '--message', 'One');
    writeFileSync(join(app, 'a.txt'), 'one\ntwo\n');
    git('add', '--all');
    writeFileSync(join(app, 'a.txt'), 'one\ntwo\nthree\nfour\n');
    writeFileSync(join(app, 'new.txt'), 'new\n');

    const status = await getGitStatusFiles('s');
    const counts = ({ fullPath, linesAdded }: GitFileStatus) => [fullPath, linesAdded];
    expect(status?.stagedFiles.map(counts)).toEqual([['a.txt', 1]]);
    expect(status?.unstagedFiles.map(counts)).toEqual([
        ['a.txt', 2],
        ['new.txt', 0],
    ]);
    const [changed, added] = status!.unstagedFiles;
    const open = async (file: GitFileStatus) => (await fetchWorkingCopyFile('s', file, false)).content;
    expect(await open(changed!)).toMatchObject({ kind: 'patch', patch: expect.stringContaining('+four') });
    expect(await open(added!)).toEqual({ kind: 'newFile', contents: 'new\n' });

    const target = resolveFileTarget('s', 'a.txt', app);
    expect([await loadFile(target), cachedFile(target)]).toMatchObject([
        null,
        { content: 'one\ntwo\nthree\nfour\n', diff: expect.stringContaining('+three') },
    ]);
    expect((await getProjectFiles('s'))?.files.map(({ fullPath }) => fullPath)).toEqual(['new.txt', 'a.txt']);
});
