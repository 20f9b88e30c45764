/*
 * Checks the worktree operations and the list of a screen without a computer: `playShell` takes
 * the place of `apiSocket.machineRPC`, notes each command in the shared `commands` and answers it.
 * The answers are scripted by the test or, through `makeHome`, come from real git in a temporary
 * folder. A test sets up its shell first, then calls an operation and compares the result, often
 * with the commands sent.
 */
import { execFile } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { apiSocket } from '../../relay/socket/apiSocket';
import { WorktreeList } from './worktreeList';
import { createWorktree, isWorktreeClean, listWorktrees, removeWorktree } from './worktrees';

type Answer = { exitCode: number; stdout?: string; stderr?: string };

/** Commands that the computer's shell got, each with its folder. */
const commands: string[] = [];

function playShell(answer: (command: string) => Answer | Promise<Answer>): void {
    vi.spyOn(apiSocket, 'machineRPC').mockImplementation(async (_machineId, _method, params) => {
        const { command, cwd } = params as { command: string; cwd: string };
        // Leaves out the settings that `gitCommand` adds to every command.
        commands.push(`${cwd}: ${command.replace(/^git .*?(?=rev-parse|worktree)/, 'git ')}`);
        const given = await answer(command);
        // `given` comes last: a test can claim success in spite of an exit code, and a key that is
        // present but undefined replaces the empty text.
        return { success: given.exitCode === 0, stdout: '', stderr: '', ...given } as never;
    });
}

/** A folder for a repository, and the real shell in there. */
function makeHome() {
    const home = mkdtempSync(join(tmpdir(), 'ombrix-worktree-'));
    onTestFinished(() => rmSync(home, { recursive: true, force: true }));
    // Keeps the `.gitconfig` of whoever runs the tests, and the system's settings, from changing
    // what git does.
    const env: NodeJS.ProcessEnv = { ...process.env, HOME: home, GIT_CONFIG_NOSYSTEM: '1' };
    const run = (command: string) =>
        new Promise<Answer>((resolve) => {
            // Any error text becomes one word that is not English, so code that looks for git's
            // English wording finds nothing and has to go by exit codes and stdout.
            execFile('sh', ['-c', command], { cwd: home, env }, (error, stdout, stderr) =>
                resolve({ exitCode: Number(error?.code ?? 0), stdout, stderr: stderr && 'Schwerwiegend' }),
            );
        });
    return { home, run };
}

afterEach(() => {
    commands.length = 0;
    vi.restoreAllMocks();
});

describe('a new worktree', () => {
    it('has a branch and a folder of one name', async () => {
        playShell((command) => ({ exitCode: command.includes('.gitignore') ? 1 : 0 }));
        const { branchName, ...result } = await createWorktree('m1', '/app');
        expect(branchName).toMatch(/^[a-z]+-[a-z]+$/);
        expect(result).toEqual({ success: true, worktreePath: `/app/.ombrix/worktrees/${branchName}` });
        expect(commands).toEqual([
            '/app: git rev-parse --git-dir --verify --quiet HEAD',
            '/app: git worktree list --porcelain',
            `/app: git worktree add -b ${branchName} ".ombrix/worktrees/${branchName}"`,
            "/app: test -e .ombrix/worktrees/.gitignore || echo '*' > .ombrix/worktrees/.gitignore",
        ]);
    });

    it('gets another name where the first is taken, and goes on after any failure', async () => {
        const refusals = ['fatal: already exists', 'disk is slow', 'disk is slow'];
        // Only an "add" uses up a refusal. The three go to the plain name, "-2" and "-3", so the
        // fourth try succeeds with "-4". The first has to say "already exists", or no suffix would
        // be tried; after that the reason no longer matters.
        playShell((command) => {
            const stderr = command.includes('add') && refusals.shift();
            return stderr ? { exitCode: 128, stderr } : { exitCode: 0 };
        });
        const { branchName } = await createWorktree('m1', '/app');
        expect(branchName).toMatch(/^[a-z]+-[a-z]+-4$/);
        expect(commands.at(-2)).toContain(`-b ${branchName} ".ombrix/worktrees/${branchName}"`);
    });

    it('is one for real git, too, where the branch is taken in another language and a hook fails', async () => {
        const { home, run } = makeHome();
        // Zero picks the first word of both lists: "clever-ocean", the branch that is made in
        // advance below.
        vi.spyOn(Math, 'random').mockReturnValue(0);
        const hook = '.git/hooks/post-checkout';
        await run(`git init && git -c user.name=a -c user.email=a commit --allow-empty -m a && git branch clever-ocean
            echo 'exit 3' > ${hook} && chmod +x ${hook}`);
        playShell(run);
        // Git refuses the first name with exit code 255, which leads to "-2". There the hook makes
        // the command fail, but stdout already names HEAD, so the worktree counts as made.
        expect(await createWorktree('m1', home)).toMatchObject({ success: true, branchName: 'clever-ocean-2' });
        expect(await listWorktrees('m1', home)).toMatchObject([{ branch: 'clever-ocean-2' }]);
        // The "*" in the ignore file covers the worktrees and also the ignore file itself.
        expect((await run('git status --porcelain')).stdout).toBe('');
    });

    it('waits for a first commit, and asks git for nothing before that', async () => {
        const { home, run } = makeHome();
        await run('git init');
        playShell(run);
        const error = 'A worktree can be made once this repository has a first commit.';
        expect(await createWorktree('m1', home)).toMatchObject({ success: false, error });
        expect(commands).toHaveLength(2);
    });

    // The last column counts commands: 2 are the opening questions, 3 means one "add" as well, and
    // 6 means four of them, for the plain name and three suffixes. After a failure no ignore file
    // is written.
    it.each([
        ['rev-parse', { exitCode: 128, stderr: 'fatal: odd' }, 'Not a Git repository', 2],
        ['rev-parse', { exitCode: 1, stderr: 'error: no developer tools' }, 'error: no developer tools', 2],
        ['rev-parse', { exitCode: 128, stderr: 'git config safe.directory /' }, 'git config safe.directory /', 2],
        ['rev-parse', { exitCode: 1, stderr: 'spawn C:\\windows\\cmd.exe ENOENT' }, 'Not a Git repository', 2],
        ['rev-parse', { exitCode: -1, stderr: 'Away' }, 'Away', 2],
        ['rev-parse', { exitCode: -1 }, 'Failed to connect to machine', 2],
        ['add', { exitCode: 1, stderr: 'disk full' }, 'disk full', 3],
        // Older versions of git begin like this, and may fail then.
        ['add', { exitCode: 1, stdout: 'Preparing worktree', stderr: 'disk full' }, 'disk full', 3],
        ['add', { exitCode: 1, stdout: undefined, stderr: undefined }, 'Failed to create worktree', 3],
        ['add', { exitCode: 1, stderr: 'already exists' }, 'already exists', 6],
    ])('fails when "%s" gives %j', async (part, answer, error, count) => {
        playShell((command) => (command.includes(part) ? answer : { exitCode: 0 }));
        expect(await createWorktree('m1', '/app')).toEqual({ success: false, worktreePath: '', branchName: '', error });
        expect(commands).toHaveLength(count);
    });

    // Looks are 3 seconds apart for about 10 minutes: 100 locked ones take 5 minutes and still end
    // well, 300 would need 15. Five lost looks in a row end the wait. Behind the tunnel five are
    // lost, too, but the locked one after the second sets the count back to zero.
    it.each([
        // What git lists each time the app looks after the lost answer. Null stands for another lost answer.
        ['is ready by then', ['ready'], true],
        ['has many files', [...Array(100).fill('locked'), 'ready'], true],
        ['has too many files', Array(300).fill('locked'), false],
        ['was refused', ['none'], false],
        ['is ready behind a tunnel', [null, null, 'locked', null, null, null, 'ready'], true],
        ['is on a computer that has gone', Array(9).fill(null), false],
    ])('whose answer was lost and that %s', async (_, looks, isMade) => {
        vi.useFakeTimers();
        onTestFinished(() => void vi.useRealTimers());
        let name = '';
        playShell((command) => {
            const added = /add -b (\S+)/.exec(command);
            if (added) name = added[1]!;
            if (added) return { exitCode: -1, stderr: 'Lost' };
            // The list asked for before "add" is no look: `name` is still empty then, so nothing
            // is taken from `looks`.
            if (!command.includes('list') || !name) return { exitCode: 0 };
            const look = looks.shift();
            if (!look) return { exitCode: -1 };
            const listed = `\nworktree /real/.ombrix/worktrees/${name}\n${look === 'locked' ? 'locked initializing\n' : ''}`;
            return { exitCode: 0, stdout: `worktree /real\n${look === 'none' ? '' : listed}` };
        });
        // Not awaited yet, because the pauses end only when the next line moves the clock, past
        // the ten minutes that the wait may last.
        const making = createWorktree('m1', '/app');
        await vi.advanceTimersByTimeAsync(11 * 60_000);
        const path = `/app/.ombrix/worktrees/${name}`;
        expect(await making).toMatchObject(isMade ? { success: true, worktreePath: path } : { error: 'Lost' });
        // Another try under a new name could leave two worktrees, so a lost answer must not lead
        // to one.
        expect(commands.filter((command) => command.includes('worktree add'))).toHaveLength(1);
    });
});

it('lists all but the main working copy', async () => {
    const main = 'worktree /app\nHEAD 1\nbranch refs/heads/main\n';
    // The main copy is dropped because it is the first block, "/gone" because of its "prunable"
    // line. The empty block at the end has no path and gives no entry.
    const stdout = `${main}\nworktree /app/w x\nHEAD 1\nbranch refs/heads/a/b\n\nworktree /free\nHEAD 2\ndetached\n\nworktree /gone\nHEAD 3\ndetached\nprunable folder is missing\n\n`;
    playShell(() => ({ exitCode: 0, stdout }));
    expect(await listWorktrees('m1', '/app')).toEqual([
        { path: '/app/w x', branch: 'a/b' },
        { path: '/free', branch: '/free' },
    ]);
    playShell(() => ({ exitCode: 0, stdout: `${main}\n` }));
    expect(await listWorktrees('m1', '/app')).toEqual([]);
    playShell(() => ({ exitCode: 128, stdout }));
    expect(await listWorktrees('m1', '/app')).toEqual([]);
});

it('removes nothing but worktrees, whatever their paths hold', async () => {
    playShell(() => ({ exitCode: 0 }));
    expect(await removeWorktree('m1', '/app')).toEqual({ success: false, error: 'Not a worktree path' });
    expect(commands).toEqual([]);
    expect(await removeWorktree('m1', '/a "$b"/.ombrix/worktrees/`c`\\')).toEqual({ success: true });
    // Within double quotes the shell still acts on quotes, dollar signs, backticks and
    // backslashes, so each gets a backslash. The folder travels apart from the command and stays
    // unquoted.
    const quoted = '"/a \\"\\$b\\"/.ombrix/worktrees/\\`c\\`\\\\"';
    expect(commands).toEqual([`/a "$b": git worktree remove ${quoted} --force`]);
    playShell(() => ({ exitCode: 1 }));
    expect(await removeWorktree('m1', '/a/.ombrix/worktrees/b')).toEqual({
        success: false,
        error: 'Failed to remove worktree',
    });
});

it('a worktree is clean only if git has said so, and of a new folder git tells the name alone', async () => {
    const { home, run } = makeHome();
    const printed: string[] = [];
    // This computer calls every command a success.
    playShell(async (command) => {
        const answer = await run(command);
        printed.push(answer.stdout ?? '');
        return { ...answer, success: true };
    });
    await run('git init && git -c user.name=a -c user.email=a commit --allow-empty -m a');
    expect(await isWorktreeClean('m1', home)).toBe(true);
    await run('git config status.showUntrackedFiles all && mkdir packages && touch packages/one packages/two');
    // The elements are evaluated in order, so `printed` already holds this check's output when it
    // is joined. Despite the setting, git may name only the folder, not the file "two" in it.
    expect([await isWorktreeClean('m1', home), printed.join()]).toEqual([false, expect.not.stringContaining('two')]);
    // With a torn index `git status` fails and prints nothing to stdout, which alone would look
    // like a folder without changes.
    await run('rm -r packages && echo torn > .git/index');
    expect(await isWorktreeClean('m1', home)).toBe(false);
    await run('rm -r .git');
    expect(await createWorktree('m1', home)).toMatchObject({ success: false, error: 'Not a Git repository' });
});

it('the list of a screen shows only the answer to its newest question', async () => {
    const answers: ((answer: Answer) => void)[] = [];
    // Every question stays open until the test answers it by its index, in any order it likes.
    playShell(() => new Promise((resolve) => answers.push(resolve)));
    const answerWith = async (index: number, path: string) => {
        answers[index]!({ exitCode: 0, stdout: `worktree /\n\nworktree ${path}\n` });
        // Lets the promises between the shell and `entries` settle before the test looks at the
        // list.
        await new Promise((resolve) => setTimeout(resolve));
    };
    const list = new WorktreeList();
    const shown = () => list.entries.getState().map(({ path }) => path);

    // Both questions are open at once. The second is answered first, and the late answer for "/a"
    // must not replace its list.
    list.show('m1', '/a');
    list.show('m1', '/b');
    await answerWith(1, '/b/w');
    await answerWith(0, '/a/w');
    expect(shown()).toEqual(['/b/w']);
    list.refresh();
    expect(shown()).toEqual(['/b/w']);
    list.leave();
    await answerWith(2, '/late');
    expect(shown()).toEqual(['/b/w']);
    list.show(null, '/b');
    expect(shown()).toEqual([]);
});
