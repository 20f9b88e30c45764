/*
 * Checks how git's answers become lists of staged and unstaged files, and how the project's files
 * are listed. The parser is tested directly on a sample status with counts; the two fetching
 * functions get prepared replies through a spy on the relay. Much of it concerns telling apart an
 * empty result, a missing repository and a failure.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { JorviError } from '@/utils/errors/jorviError';
import { holdSessions } from '../ops/testing/playedRelay';
import type { GitFileStatus } from '../records';
import { apiSocket } from '../relay/socket/apiSocket';
import { sampleMetadata, sampleSession } from '../storage/testing/sampleRecords';
import { getGitStatusFiles, parseGitStatusFilesV2 } from './gitStatusFiles';
import { getProjectFiles } from './projectFiles';

const MODES = 'N... 100644 100644 100644';
/**
 * One file name contains the marker that separates the two groups of counts, so a search for the
 * marker anywhere in the text would cut in the wrong place.
 */
const STATUS = [
    '# branch.head (detached)',
    `1 MM ${MODES} aa bb src/---STAGED---.txt`,
    `2 C. ${MODES} aa bb C90 copy.txt\tfirst.txt`,
    `u UU ${MODES} 100644 aa bb cc torn.txt`,
    `u UD ${MODES} 100644 aa bb cc kept.txt`,
    `1 .D ${MODES} aa bb "say \\"q\\""`,
    '? new.txt',
].join('\n');
/**
 * Counts before the marker line belong to the unstaged side, those after it to the staged side.
 */
const COUNTS = '1\t0\tsrc/---STAGED---.txt\n0\t4\t"say \\"q\\""\n---STAGED---\n2\t3\tsrc/---STAGED---.txt\n';
const brief = (files: GitFileStatus[] = []) =>
    files.map(
        ({ status, fullPath, linesAdded, linesRemoved }) => `${status} ${fullPath} +${linesAdded} -${linesRemoved}`,
    );

/**
 * Hands out the replies in the order of the calls, and undefined once they run out. Calling it
 * again in the same test starts a new queue.
 */
function answer(...answers: unknown[]) {
    holdSessions(sampleSession({ id: 's', metadata: sampleMetadata() }));
    vi.spyOn(apiSocket, 'sessionRPC').mockImplementation(async () => answers.shift() as never);
}

afterEach(() => vi.restoreAllMocks());

it('gives each side of a file its own entry and counts', () => {
    const { stagedFiles, unstagedFiles, ...rest } = parseGitStatusFilesV2(STATUS, COUNTS);
    expect(brief(stagedFiles)).toEqual([
        'modified src/---STAGED---.txt +2 -3',
        'renamed copy.txt +0 -0',
        'modified torn.txt +0 -0',
        'modified kept.txt +0 -0',
    ]);
    expect(brief(unstagedFiles)).toEqual([
        'modified src/---STAGED---.txt +1 -0',
        'modified torn.txt +0 -0',
        'modified kept.txt +0 -0',
        'deleted say "q" +0 -4',
        'untracked new.txt +0 -0',
    ]);
    expect(stagedFiles[1]?.oldPath).toBe('first.txt');
    // A detached head gives no branch name. The changed file and the two conflicts stand on both
    // sides, so they count in both totals.
    expect(rest).toEqual({ branch: null, totalStaged: 4, totalUnstaged: 5 });
});

it('a failed count leaves the list, and only git itself says that there is no repository', async () => {
    // What follows the marker is no count, so the entries stay and their numbers are 0.
    answer({ success: true, exitCode: 0, stdout: `${STATUS}\n---STAGED--- \r\nnone\n` });
    expect((await getGitStatusFiles('s'))?.stagedFiles[0]).toMatchObject({ linesAdded: 0, linesRemoved: 0 });
    // Two replies, because null is only given after a second call has failed with 128 as well.
    answer({ success: false, exitCode: 128, stdout: '' }, { success: false, exitCode: 128 });
    expect(await getGitStatusFiles('s')).toBeNull();
    // A timeout, a success without output and no reply at all must be thrown, or they would look
    // like a folder without a repository.
    for (const failure of [
        { success: false, exitCode: 124, error: 'Timed out' },
        { success: true, exitCode: 0 },
        null,
    ]) {
        answer(failure);
        await expect(getGitStatusFiles('s')).rejects.toThrow();
    }
    const stderr = 'fatal: detected dubious ownership. Call git config --global --add safe.directory /home/ada/app';
    answer({ success: false, exitCode: 128, stderr });
    // The exit code is 128 here too, but git's message names another cause, so it is passed on as
    // an error.
    await expect(getGitStatusFiles('s')).rejects.toEqual(new JorviError(stderr, true));
    // The session's worktree was removed.
    answer({ success: false, exitCode: 1, stderr: '', error: 'spawn /bin/sh ENOENT' });
    await expect(getGitStatusFiles('s')).rejects.toThrow("This session's folder is no longer there");
});

it('lists the project by plain names, nothing as null, and no answer as undefined', async () => {
    // The first listing is used despite exit code 1. Its leading `./`, blank line and quotes must
    // not end up in the names.
    answer(
        { success: true, exitCode: 1, stdout: './a/b.txt\n \n"say \\"q\\""\n' },
        { success: true, stdout: '' },
        null,
    );
    expect((await getProjectFiles('s'))?.files.map(({ fullPath }) => fullPath)).toEqual(['a/b.txt', 'say "q"']);
    // The calls are awaited from left to right, so the first gets the empty output and the second
    // gets null.
    expect([await getProjectFiles('s'), await getProjectFiles('s')]).toEqual([null, undefined]);
});
