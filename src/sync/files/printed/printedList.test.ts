/*
 * Runs the commands for git lists in a real shell on a temporary repository and counts what they
 * cost. A spy takes the place of the relay call: it starts `sh` in the given folder and notes the
 * length of each answer. The `git` that this shell finds first is a small script, which logs its
 * words before it hands over to the real one, so a test can tell how often a list was printed.
 * Tests steer the course through `beforeCall`, `setting` or a changed script, all of which
 * `beforeEach` sets up anew.
 */
import { execFile, execFileSync } from 'node:child_process';
import { once } from 'node:events';
import { chmodSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { holdSessions } from '../../ops/testing/playedRelay';
import { apiSocket } from '../../relay/socket/apiSocket';
import { sampleMetadata, sampleSession } from '../../storage/testing/sampleRecords';
import { getGitStatusFiles } from '../gitStatusFiles';
import { getProjectFiles } from '../projectFiles';

/** The lists of a repository with thousands of new files, asked of real git. */

const realGit = execFileSync('sh', ['-c', 'command -v git'], { encoding: 'utf8' }).trim();
/**
 * Its 81 characters make 12,000 paths more than 1,080,000 bytes, beyond `MOST_PRINTED`, and 6,000
 * paths more than 530,000, beyond what comes in one answer.
 */
const NAME = 'a name that is long enough to make a list of some thousand files break the limits';
/**
 * Node ends a command that prints more, so a list of 12,000 files sent whole would fail here
 * instead of passing unnoticed.
 */
const MOST_PRINTED = 1024 * 1024;

let home: string;
let app: string;
let env: NodeJS.ProcessEnv;
let answers: number[];
/** Called with its number before each call. If this throws, the call gets no answer. */
let beforeCall: (call: number) => void;
/** What the shell is told before each command. */
let setting: string;

const git = (...words: string[]) => execFileSync(realGit, words, { cwd: app, env, encoding: 'utf8' });
/** How often git has printed a list since the last time. */
function listings(): number {
    const asked = readFileSync(join(home, 'asked'), 'utf8').split('\n');
    writeFileSync(join(home, 'asked'), '');
    return asked.filter((words) => / (status|ls-files) /.test(words)).length;
}
const keptFiles = () => readdirSync(join(app, '.git')).filter((name) => name.startsWith('ombrix'));
const countOf = async () => (await getGitStatusFiles('s'))?.totalUnstaged;

function addFiles(count: number, word = 'new'): void {
    // The files are empty: their names alone make the list long. Another `word` adds files instead
    // of overwriting the earlier ones.
    for (let at = 0; at < count; at++) writeFileSync(join(app, `${NAME} ${word} ${at}`), '');
}

beforeEach(() => {
    home = mkdtempSync(join(tmpdir(), 'ombrix-list-'));
    app = join(home, `it's [my] "app" $HOME`);
    mkdirSync(app);
    mkdirSync(join(home, 'bin'));
    writeFileSync(join(home, 'asked'), '');
    writeFileSync(join(home, 'bin/git'), `#!/bin/sh\necho "$*" >> '${home}/asked'\nexec ${realGit} "$@"\n`);
    chmodSync(join(home, 'bin/git'), 0o755);
    env = { PATH: `${home}/bin:${process.env.PATH}`, HOME: home, GIT_CONFIG_NOSYSTEM: '1', NODE_ENV: 'test' };
    [answers, beforeCall, setting] = [[], () => {}, ''];
    git('init', '--quiet');
    holdSessions(sampleSession({ id: 's', metadata: sampleMetadata({ path: app }) }));
    vi.spyOn(apiSocket, 'sessionRPC').mockImplementation((_, __, given) => {
        const { command, cwd } = given as { command: string; cwd: string };
        return new Promise((resolve) => {
            // The number counts answers, not attempts: after a lost call the next one gets the
            // same number again. A throw in here rejects the promise before the shell starts.
            beforeCall(answers.length + 1);
            execFile(
                'sh',
                ['-c', setting + command],
                { cwd, env, maxBuffer: MOST_PRINTED },
                (error, stdout, stderr) => {
                    answers.push(stdout.length);
                    resolve({ success: !error, exitCode: error ? Number(error.code) : 0, stdout, stderr } as never);
                },
            );
        });
    });
});
afterEach(() => {
    vi.restoreAllMocks();
    rmSync(home, { recursive: true, force: true });
});

it('brings a long list in pieces for which git runs once, whatever an agent writes meanwhile, and an unchanged one not again', async () => {
    addFiles(12_000);
    // Each call adds a file first, but only the one written before the first call gets into the
    // list: 12,000 and one make 12,001. The later pieces come from the kept file.
    beforeCall = () => writeFileSync(join(app, `written ${answers.length}`), '');
    expect([await countOf(), listings(), keptFiles()]).toEqual([12_001, 1, []]);
    expect(Math.max(...answers)).toBeLessThan(300_000);

    beforeCall = () => {};
    // The files written between the pieces are new to this list, so it has to be fetched once
    // before a repeat can find it unchanged.
    const list = await getGitStatusFiles('s');
    answers = [];
    expect([(await getGitStatusFiles('s')) === list, answers.length, answers[0]! < 50]).toEqual([true, 1, true]);

    const project = await getProjectFiles('s');
    expect(project?.files.map(({ fullPath }) => fullPath).filter((path) => path.startsWith(NAME))).toHaveLength(12_000);
    answers = [];
    expect([(await getProjectFiles('s')) === project, answers[0]! < 50, keptFiles()]).toEqual([true, true, []]);
});

it('brings a short list in one answer, and not again while it is the same', async () => {
    addFiles(3);
    expect([await countOf(), answers.length]).toEqual([3, 1]);
    expect([await countOf(), answers.length, answers[1]! < 50]).toEqual([3, 2, true]);
    addFiles(1, 'more');
    expect([await countOf(), keptFiles()]).toEqual([4, []]);
});

it('a phone that goes away in the middle leaves one file at most, which disturbs nobody', async () => {
    addFiles(6_000);
    // Call 1 is the question and the pieces follow it, so the line breaks at the first piece, then
    // at the second. The second round puts its list in the place of the first one's, because the
    // name stays the same.
    for (const lost of [2, 3]) {
        answers = [];
        beforeCall = (call) => {
            if (call >= lost) throw new Error('No answer');
        };
        await expect(getGitStatusFiles('s')).rejects.toThrow();
        expect(keptFiles()).toHaveLength(1);
    }
    beforeCall = () => {};
    writeFileSync(join(app, '.git/ombrix-0123abcd-0'), '');
    // Older than the sixty minutes of `ABANDONED_MINUTES`, so the next question removes it as the
    // remains of another phone.
    execFileSync('touch', ['-d', '2 hours ago', join(app, '.git/ombrix-0123abcd-0')]);
    expect([await countOf(), keptFiles()]).toEqual([6_000, []]);
});

it('a run whose phone has lost the line goes on beside the next one without a trace in its list', async () => {
    addFiles(6_000);
    await countOf();
    const { command } = vi.mocked(apiSocket.sessionRPC).mock.calls[0]![2] as { command: string };
    // The lost run stops after the names of its files, and ends while the next one is at the same place.
    const wait = `case "$IS_LOST $*" in
        yes*numstat*) until test -e '${home}/go'; do sleep 0.05; done;;
        *--cached*) touch '${home}/go'; sleep 0.5;;
    esac`;
    writeFileSync(join(home, 'bin/git'), `#!/bin/sh\necho "$*" >> '${home}/asked'\n${wait}\nexec ${realGit} "$@"\n`);
    // Empties the log. Otherwise the wait below would find the `numstat` of the first count and go
    // on too early.
    listings();
    const lost = execFile('sh', ['-c', `export IS_LOST=yes; ${command}`], { cwd: app, env });
    const hasEnded = once(lost, 'close');
    await expect.poll(() => readFileSync(join(home, 'asked'), 'utf8')).toContain('numstat');
    for (let at = 0; at < 1_000; at++) rmSync(join(app, `${NAME} new ${at}`));
    expect(await countOf()).toBe(5_000);
    // `afterEach` must not remove the folder while that run still works in it.
    await hasEnded;
});

it('who asks while a list is on its way gets one that was made afterwards', async () => {
    addFiles(1);
    // The first list is complete, but on its way until the others have been asked for.
    const wait = `case "$*" in *HEAD*) until test -e '${home}/go'; do sleep 0.05; done;; esac`;
    writeFileSync(join(home, 'bin/git'), `#!/bin/sh\necho "$*" >> '${home}/asked'\n${wait}\nexec ${realGit} "$@"\n`);
    const first = countOf();
    await expect.poll(() => readFileSync(join(home, 'asked'), 'utf8')).toContain('HEAD');
    addFiles(1, 'more');
    const next = [countOf(), countOf()];
    writeFileSync(join(home, 'go'), '');
    expect(await Promise.all([first, ...next])).toEqual([1, 2, 2]);
    expect(listings()).toBe(2);
});

it('a repository in which nothing can be written gives its list too', async () => {
    const [shebang, ...rest] = readFileSync(join(home, 'bin/git'), 'utf8').split('\n');
    const noPlace = 'case "$*" in *--git-path*) echo /proc/no/place; exit;; esac';
    // The line goes before the logging and the real git, so that the place for the kept list is
    // one that can't be written, and each piece prints the list anew.
    writeFileSync(join(home, 'bin/git'), [shebang, noPlace, ...rest].join('\n'));
    addFiles(6_000);
    expect([await countOf(), Math.max(...answers) < 300_000]).toEqual([6_000, true]);
    rmSync(join(app, '.git'), { recursive: true });
    expect(await getGitStatusFiles('s')).toBeNull();
});

it('a full disk costs no list', async () => {
    // No file gets longer than 50 KB.
    setting = 'ulimit -f 100; ';
    // The limit holds for the shell of each call but not for this process, and the names of 6,000
    // files are more than ten times as long.
    addFiles(6_000);
    expect([await countOf(), Math.max(...answers) < 300_000, keptFiles()]).toEqual([6_000, true, []]);
});

it('a worktree gives its own list', async () => {
    // A worktree needs a commit to start from, and the empty home folder names no user to make
    // one.
    git('-c', 'user.name=a', '-c', 'user.email=a', 'commit', '--quiet', '--allow-empty', '--message', 'One');
    git('worktree', 'add', '--quiet', join(home, 'other'));
    holdSessions(sampleSession({ id: 's', metadata: sampleMetadata({ path: join(home, 'other') }) }));
    writeFileSync(join(home, 'other/a\nb "c"'), '');
    expect((await getGitStatusFiles('s'))?.unstagedFiles.map(({ fullPath }) => fullPath)).toEqual(['a\nb "c"']);
});

it('says in the words of git why a repository cannot be read, and calls only a plain folder one without a repository', async () => {
    writeFileSync(join(app, '.git/index'), 'torn');
    await expect(getGitStatusFiles('s')).rejects.toThrow(/index/);
    expect(await getProjectFiles('s')).toBeUndefined();
    // What follows a failure may be lost, and tells nothing then.
    answers = [];
    beforeCall = (call) => {
        if (call === 2) throw new Error('No answer');
    };
    // The error of the first answer has to survive the loss of the second.
    await expect(getGitStatusFiles('s')).rejects.toThrow(/index/);
    beforeCall = () => {};
    rmSync(join(app, '.git'), { recursive: true });
    expect([await getGitStatusFiles('s'), await getProjectFiles('s')]).toEqual([null, null]);
});
