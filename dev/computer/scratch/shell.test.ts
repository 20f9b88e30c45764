/*
 * Runs the commands and calls of a phone against real git in the scratch area and checks the
 * answers. Most tests share one phone, one session and one dirty repository, set up once, so what
 * a test leaves behind is seen by the later ones. The last two start computers of their own, with
 * no git or a broken one, and must restore the changed `PATH`.
 */
import { existsSync, mkdtempSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { afterAll, beforeAll, describe, expect, onTestFinished, test, vi } from 'vitest';
import { WORKTREE_DIR } from '@/constants/protocol';
import { startLocal } from '../../startLocal';
import { AppPhone } from '../appPhone';
import { workday } from '../scenes/session/workday';
import { createDirtyRepository } from './repository';

/**
 * Without `core.quotepath=false` git would print `café.txt` with octal escapes. Names with a
 * double quote are still quoted.
 */
const STATUS = 'git -c core.quotepath=false status --porcelain=v2 --branch';
const DIFF = 'git -c core.quotepath=false diff';

let phone: AppPhone;
let id: string;
let path: string;
beforeAll(async () => {
    phone = await AppPhone.start();
    // This repository explains the numbers expected below: one commit of its own and one only
    // upstream, a stash, and `src/a.txt` changed both in the index and after it.
    const repository = await createDirtyRepository(phone.local.computer.scratch, 'shop');
    ({ id, path } = await phone.local.computer.startSession({ path: repository.path }));
});
afterAll(() => phone.close());

interface Answer {
    success: boolean;
    stdout: string;
    stderr: string;
    exitCode: number;
    error?: string;
}

/**
 * The default for `cwd` is evaluated at each call, so it sees the `path` that `beforeAll` sets
 * later.
 */
const inSession = (command: string, cwd = path, timeout = 10_000) =>
    phone.callSession<Answer>(id, 'bash', { command, cwd, timeout });
const onMachine = (command: string, cwd = path) => phone.callMachine<Answer>('bash', { command, cwd });

// Each row has a title, a command, and parts that its output must contain. A text has to occur
// somewhere, while `/^$/` without the `m` flag accepts only empty output.
test.each<[string, string, (string | RegExp)[]]>([
    ['is a repository', 'git rev-parse --is-inside-work-tree', ['true']],
    [
        'status with stash',
        `${STATUS} --show-stash --untracked-files=all`,
        [
            /^# branch\.head main$/m,
            /^# branch\.upstream origin\/main$/m,
            /^# branch\.ab \+1 -1$/m,
            /^# stash 1$/m,
            /^1 MM N\.\.\. .* src\/a\.txt$/m,
            /^2 R\. N\.\.\. .* R100 new\.txt\told\.txt$/m,
            /^1 \.M .* café\.txt$/m,
            /^1 \.M .* "with blank \\"q\\"\.txt"$/m,
            /^\? empty\.txt$/m,
            /^\? untracked\.bin$/m,
        ],
    ],
    ['status without stash', `${STATUS} --untracked-files=all`, [/^1 \.M .* log:3$/m, /^(?!.*# stash)/s]],
    ['unstaged counts', `${DIFF} --numstat`, [/^0\t1\tdb\/schema\.sql$/m, /^-\t-\tassets\/icons\/logo\.png$/m]],
    ['staged counts', `${DIFF} --cached --numstat`, [/^1\t1\tsrc\/a\.txt$/m, /^0\t0\told\.txt => new\.txt$/m]],
    [
        'both counts',
        `${DIFF} --numstat && echo "---STAGED---" && ${DIFF} --cached --numstat`,
        [/^1\t0\tsrc\/a\.txt\n[\s\S]*^---STAGED---\n[\s\S]*^1\t1\tsrc\/a\.txt$/m],
    ],
    // "--- note" looks like a file header, but is a removed line.
    ['one patch', `${DIFF} HEAD --no-ext-diff -- "db/schema.sql"`, [/^--- a\/db\/schema\.sql$/m, /^--- note$/m]],
    ['whole file', `${DIFF} HEAD --no-ext-diff -U100000 -- "src/a.txt"`, [/^ eight$/m, /^-two$/m, /^\+nine$/m]],
    ['patch of a name with quotes', `${DIFF} HEAD --no-ext-diff -- "with blank \\"q\\".txt"`, ['+quoted "twice"']],
    ['patch without changes', 'git diff --no-ext-diff -- "README.md"', [/^$/]],
    ['machine: clean or not', 'git status --porcelain', ['?? untracked.txt']],
    ['machine: git folder', 'git rev-parse --git-dir', ['.git']],
])('%s', async (_, command, expected) => {
    const answer = await inSession(command);
    // An empty `stderr` is part of the check, so a mere warning from git fails the row too.
    expect(answer).toMatchObject({ success: true, exitCode: 0, stderr: '' });
    for (const part of expected) expect(answer.stdout).toMatch(part);
});

test('the old side of a picture comes as base64, and of a new file as nothing', async () => {
    const show = (file: string) => inSession(`git -c core.quotepath=false show HEAD:"${file}" | base64`);
    const picture = Buffer.from((await show('assets/icons/logo.png')).stdout, 'base64');
    // Bytes 1 to 3 of a PNG's signature are the letters "PNG"; byte 0 is not text.
    expect(picture.subarray(1, 4).toString()).toBe('PNG');
    // The file is not in HEAD, so `git show` fails, but the pipe ends with the success of
    // `base64`, which had nothing to encode.
    expect(await show('untracked.bin')).toMatchObject({ success: true, stdout: '' });
});

test('worktrees: created, refused under a taken name, listed, invisible to status, removed', async () => {
    // Kept for comparison: the new worktree must not turn up as an untracked folder. The line that
    // `createCleanRepository` adds to `.git/info/exclude` sees to that.
    const before = await onMachine('git status --porcelain');
    const add = `git worktree add -b swift-river "${WORKTREE_DIR}/swift-river"`;
    expect((await onMachine(add)).success).toBe(true);
    // The same command again, while both the branch and the folder exist.
    const again = await onMachine(add);
    expect(again).toMatchObject({ success: false });
    expect(again.stderr).toContain('already exists');
    const worktree = join(path, WORKTREE_DIR, 'swift-river');
    const list = (await onMachine('git worktree list --porcelain')).stdout;
    // Git lists the main worktree first. The match is exact, so the session's path must be written
    // as git writes it, with links resolved.
    expect(list.indexOf(`worktree ${path}\n`)).toBe(0);
    expect(list).toContain(`\n\nworktree ${worktree}\n`);
    expect((await onMachine('git status --porcelain')).stdout).toBe(before.stdout);
    expect(await onMachine('git status --porcelain', worktree)).toMatchObject({ success: true, stdout: '' });
    expect((await onMachine(`git worktree remove "${worktree}" --force`)).success).toBe(true);
});

test('a failure carries its text and a real exit code', async () => {
    // The home folder lies above the repository, so git finds none there and exits with 128, its
    // code for fatal errors.
    const answer = await inSession('git rev-parse --is-inside-work-tree', phone.local.computer.scratch.home);
    expect(answer).toMatchObject({ success: false, exitCode: 128 });
    expect(answer.error).toContain('not a git repository');
});

test('a command that prints too much fails, and a file that is too long for one answer is refused', async () => {
    const { computer } = phone.local;
    // `tee` stores the zero bytes in `long` while `tr` prints them as letters, so one command
    // tests both the printed amount and the size of a file.
    const print = (bytes: number) => inSession(`head -c ${bytes} /dev/zero | tee long | tr '\\0' a`);
    expect(await print(500_000)).toMatchObject({ success: true });
    expect(await phone.callSession(id, 'readFile', { path: 'long' })).toMatchObject({ success: true });
    const usual = computer.mostPrintedBytes;
    // A limit between the two amounts: 500,000 bytes passed above, 700,000 must fail. The usual
    // limit is put back because later tests use the same computer.
    computer.mostPrintedBytes = 600_000;
    expect(await print(700_000)).toMatchObject({ success: false, exitCode: 126 });
    computer.mostPrintedBytes = usual;
    expect(await phone.callSession(id, 'readFile', { path: 'long' })).toMatchObject({ code: 'too_large' });
    await inSession('rm long');
});

test('a time-out ends the command and everything that it started', async () => {
    // `wait` keeps the shell alive beyond the 300 ms, with a child in the background. What was
    // printed before the end still arrives.
    const answer = await inSession('(sleep 30; touch late) & echo begun; wait', path, 300);
    expect(answer).toMatchObject({ success: false, stdout: 'begun\n', exitCode: 124 });
    // The pattern `[s]leep 30` matches "sleep 30" but not the text of the grep command itself.
    // With a count of 0 grep exits with 1, so only the output is checked.
    const left = await inSession('ps -eo args | grep -c "[s]leep 30"');
    expect(left.stdout).toBe('0\n');
});

describe('nothing outside the scratch area is reached', () => {
    test.each(['/', '/etc', '..', '../../../..', '~/../../..', 'way-out'])('%s', async (cwd) => {
        // A link that lies inside the area but leads out of it; comparing the written path alone
        // would let it pass.
        if (cwd === 'way-out') symlinkSync('/etc', join(path, cwd));
        // From the repository, one `..` only leads to the home folder, which is still inside. Four
        // levels pass the home, its parent and the root of the area.
        const folder =
            cwd.startsWith('/') || cwd.startsWith('~') ? cwd : join(path, cwd === '..' ? '../../../..' : cwd);
        await expect(inSession('pwd', folder)).rejects.toThrow('Outside the scratch area');
        await expect(onMachine('pwd', folder)).rejects.toThrow('Outside the scratch area');
        // The two shells reject the call, whereas reading a file answers with a failure code.
        const file = await phone.callSession(id, 'readFile', { path: `${folder}/passwd` });
        expect(file).toMatchObject({ success: false, code: 'forbidden' });
    });
});

test('file list, file content, and its former content by revision', async () => {
    const { stdout } = await phone.callSession<Answer>(id, 'ripgrep', { args: ['--files', '--follow'] });
    expect(stdout.split('\n')).toEqual(expect.arrayContaining(['src/a.txt', 'untracked.txt', 'café.txt', 'log:3']));
    const { git } = await phone.callSession<{ git: { base: string; files: { path: string }[] } }>(id, 'gitState', {});
    expect(git).toMatchObject({
        comparison: 'ready',
        conflicted: false,
        facts: { branch: 'main', ahead: 1, behind: 1 },
    });
    // Against the base, `src/a.txt` has "two" replaced by "2" and "nine" added: 2 insertions and 1
    // deletion, the staged and unstaged parts together.
    expect(git.files).toEqual(
        expect.arrayContaining([
            expect.objectContaining({ path: 'src/a.txt', staged: true, unstaged: true, insertions: 2, deletions: 1 }),
            expect.objectContaining({ path: 'new.txt', previousPath: 'old.txt', status: 'renamed' }),
            expect.objectContaining({ path: 'assets/icons/logo.png', binary: true }),
            expect.objectContaining({ path: 'untracked.txt', status: 'untracked', insertions: 1 }),
        ]),
    );
    // The working copy now has "2" in that place, so finding "two" proves that the content comes
    // from the base commit.
    const old = { path: 'src/a.txt', revision: git.base };
    const { content } = await phone.callSession(id, 'readFileAtRevision', old);
    expect(Buffer.from(String(content), 'base64').toString()).toContain('\ntwo\n');
    expect(await phone.callSession(id, 'readFile', { path: 'gone.txt' })).toMatchObject({ code: 'missing' });
});

test('starts on a machine without git, with a project that is a plain folder', async () => {
    // With an empty `PATH` no git is found. `finally` restores it even if the start fails.
    vi.stubEnv('PATH', '');
    const local = await startLocal().finally(() => vi.unstubAllEnvs());
    // The files are written before `git init` is tried, so they are there although it failed.
    expect(existsSync(join(local.computer.scratch.home, 'app', 'README.md'))).toBe(true);
    await local.close();
});

test('on a new Mac, whose git only asks to be installed, it is called once, and all projects are plain folders', async () => {
    const folder = mkdtempSync(join(tmpdir(), 'ombrix-git-'));
    onTestFinished(() => rmSync(folder, { recursive: true }));
    const calls = join(folder, 'calls');
    writeFileSync(join(folder, 'git'), `#!/bin/sh\necho "$1" >> "${calls}"\nexit 1\n`, { mode: 0o755 });
    // Placed first, the folder wins over a real git, while the other tools are still found.
    vi.stubEnv('PATH', `${folder}${delimiter}${process.env.PATH}`);
    onTestFinished(() => void vi.unstubAllEnvs());
    const said: string[] = [];
    const mac = await AppPhone.start({
        log: (line) => said.push(line),
        onJoined: (computer) => workday.run(computer, []),
    });
    onTestFinished(() => mac.close());
    const { computer } = mac.local;
    expect(said.filter((line) => line.includes('git'))).toHaveLength(1);
    const cart = await computer.session();
    // Forty looks at once; the set must shrink to the single code 127, a shell's code for a
    // command not found.
    const looks = Array.from({ length: 40 }, () => mac.callSession<Answer>(cart.id, 'bash', { command: STATUS }));
    expect(new Set((await Promise.all(looks)).map(({ exitCode }) => exitCode))).toEqual(new Set([127]));
    const { stdout } = await mac.callSession<Answer>(cart.id, 'ripgrep', { args: ['--files', '--follow'] });
    expect(stdout.split('\n')).toContain('src/cart.ts');
    // Comes from `Repository.git`, which checks `hasGit` before it starts a process.
    await expect(mac.local.command('git dirty')).rejects.toThrow('no usable git');
    // Read last, so that it covers everything above: the failed `init` at the start stayed the
    // only call.
    expect(readFileSync(calls, 'utf8')).toBe('init\n');
});
