import { WORKTREE_DIR } from '@/constants/protocol';
import { t } from '@/text/t';
import { delay } from '@/utils/async/time';
import { gitCommand } from '@/utils/git/gitCommand';
import { quoteShellPath } from '@/utils/paths/quoteShellPath';
import { getRepoPath, getWorktreeName, isWorktreePath } from '@/utils/paths/worktreePath';
import { NO_REPOSITORY } from '../../ops/gitStatusSync';
import { isWindowsFolder, machineBash } from '../../ops/machineCalls';
import { lacksFolder } from '../../ops/sessionFiles';

/** The phone has no git of its own: the computer's shell runs every command. No operation here throws. */

export interface CreateWorktreeResult {
    success: boolean;
    /** Empty on failure, like `branchName`. */
    worktreePath: string;
    branchName: string;
    error?: string;
}

export interface WorktreeEntry {
    path: string;
    /** The worktree's path if it is on no branch. */
    branch: string;
    /** Git locks a worktree until all of its files are there. */
    isLocked?: true;
}

const adjectives = 'clever jorvi swift bright calm bold quiet brave wise eager gentle quick sharp smooth fresh'.split(
    ' ',
);
const nouns =
    'ocean forest cloud star river mountain valley bridge beacon harbor garden meadow canyon island desert'.split(' ');
const drawFrom = (words: readonly string[]) => words[Math.floor(Math.random() * words.length)]!;

/** Added to the first name, one after the other, if that name is taken. */
const SUFFIXES = ['-2', '-3', '-4'];

/**
 * Without this file the next "git add" would add the worktrees to the repository. If the file cannot be written, the
 * worktrees work all the same.
 */
const IGNORE_FILE = `${WORKTREE_DIR}/.gitignore`;
const ignoreWorktrees = (machineId: string, repository: string) =>
    // The shell of Windows has no "test", and would print the quotes.
    isWindowsFolder(machineId, repository)
        ? `echo *> ${IGNORE_FILE}`
        : `test -e ${IGNORE_FILE} || echo '*' > ${IGNORE_FILE}`;

/** Git's exit code for a taken branch. Its words are in the language of that computer. */
const BRANCH_TAKEN = 255;
/** Takes the place of an exit code if the computer did not answer. Git may have begun its work all the same. */
const NO_ANSWER = -1;
/** How long git may write the files of a worktree. In a large repository this takes longer than a call can wait. */
const LONGEST_CHECKOUT_MS = 10 * 60_000;
const LOOK_PAUSE_MS = 3_000;
/** How many questions in a row may go unanswered. Each of them waits for a connection by itself. */
const MOST_MISSED_LOOKS = 5;

const failed = (error: string): CreateWorktreeResult => ({
    success: false,
    worktreePath: '',
    branchName: '',
    error,
});

/** Makes a worktree on a new branch. Both get the same random name. */
export async function createWorktree(machineId: string, repository: string): Promise<CreateWorktreeResult> {
    const [check, known] = await Promise.all([
        // Prints the repository's folder, and then fails without a word if nothing has been committed yet.
        machineBash(machineId, gitCommand('rev-parse', '--git-dir --verify --quiet HEAD'), repository),
        askForWorktrees(machineId, repository),
    ]);
    if (!check.success) {
        if (check.exitCode === NO_ANSWER) return failed(check.stderr || 'Failed to connect to machine');
        if (check.stdout) return failed(t('newSession.needsFirstCommit'));
        // Git refuses a folder that belongs to another user with the same code, and names the setting that allows it.
        const isOutside = check.exitCode === NO_REPOSITORY && !check.stderr.includes('safe.directory');
        const isNoRepository = isOutside || lacksFolder(check);
        return failed(isNoRepository ? 'Not a Git repository' : check.stderr || 'Failed to create worktree');
    }

    const add = async (name: string) => {
        const folder = quoteShellPath(`${WORKTREE_DIR}/${name}`);
        const answer = await machineBash(machineId, gitCommand('worktree', `add -b ${name} ${folder}`), repository);
        // Git says where HEAD is once all files are there, in any language. Whatever fails after that is a hook of the
        // repository.
        if (answer.stdout.includes('HEAD')) return { ...answer, success: true };
        // Without an answer, git may still have made the worktree. One that was there before belongs to somebody else.
        const mayBeOurs = answer.exitCode === NO_ANSWER && known && !findWorktree(known, name);
        return mayBeOurs && (await isMadeInTime(machineId, repository, name)) ? { ...answer, success: true } : answer;
    };
    const drawnName = `${drawFrom(adjectives)}-${drawFrom(nouns)}`;
    let name = drawnName;
    let answer = await add(name);
    // A taken folder has no exit code of its own.
    if (!answer.success && (answer.exitCode === BRANCH_TAKEN || answer.stderr.includes('already exists'))) {
        for (const suffix of SUFFIXES) {
            name = drawnName + suffix;
            answer = await add(name);
            if (answer.success || answer.exitCode === NO_ANSWER) break;
        }
    }
    if (!answer.success) return failed(answer.stderr || 'Failed to create worktree');
    await machineBash(machineId, ignoreWorktrees(machineId, repository), repository);
    return { success: true, worktreePath: `${repository}/${WORKTREE_DIR}/${name}`, branchName: name };
}

const findWorktree = (entries: readonly WorktreeEntry[], name: string) =>
    entries.find(({ path }) => getWorktreeName(path) === name);

/**
 * Waits while git is at work on the worktree. Returns false if there is none, and if the computer no longer answers.
 */
async function isMadeInTime(machineId: string, repository: string, name: string): Promise<boolean> {
    const end = Date.now() + LONGEST_CHECKOUT_MS;
    for (let missed = 0; missed < MOST_MISSED_LOOKS; ) {
        // Git may have received the command only a moment ago, and does not list the worktree yet.
        await delay(LOOK_PAUSE_MS);
        // The phone may have slept until the time was over, so one more look follows.
        const isLast = Date.now() >= end;
        const entries = await askForWorktrees(machineId, repository);
        const entry = entries && findWorktree(entries, name);
        if (entries && !entry?.isLocked) return entry !== undefined;
        if (entries && isLast) return false;
        missed = entries ? 0 : missed + 1;
    }
    return false;
}

/** The repository's worktrees without its main working copy. Empty after any failure. */
export async function listWorktrees(machineId: string, repository: string): Promise<WorktreeEntry[]> {
    return (await askForWorktrees(machineId, repository)) ?? [];
}

/** Like `listWorktrees`, but null after a failure. */
export async function askForWorktrees(machineId: string, repository: string): Promise<WorktreeEntry[] | null> {
    const answer = await machineBash(machineId, gitCommand('worktree', 'list --porcelain'), repository);
    if (!answer.success) return null;
    return answer.stdout
        .split('\n\n')
        .slice(1)
        .flatMap((block) => {
            const lines = block.split('\n');
            const after = (label: string) => lines.find((line) => line.startsWith(label))?.slice(label.length);
            // Git still lists a worktree whose folder was deleted by hand.
            const path = after('prunable') === undefined && after('worktree ');
            if (!path) return [];
            const entry = { path, branch: after('branch refs/heads/') ?? path };
            return [after('locked') === undefined ? entry : { ...entry, isLocked: true as const }];
        });
}

/** Deletes the worktree's folder with everything in it, so ask the user first. Its branch stays. */
export async function removeWorktree(machineId: string, path: string): Promise<{ success: boolean; error?: string }> {
    if (!isWorktreePath(path)) return { success: false, error: 'Not a worktree path' };
    const command = gitCommand('worktree', `remove ${quoteShellPath(path)} --force`);
    const { success, stderr } = await machineBash(machineId, command, getRepoPath(path));
    return success ? { success } : { success, error: stderr || 'Failed to remove worktree' };
}

/**
 * Whether no work would be lost with the worktree. False also if the computer does not answer. Files that git ignores
 * do not count as work.
 */
export async function isWorktreeClean(machineId: string, path: string): Promise<boolean> {
    const ask = async (command: string) => {
        const { success, stdout } = await machineBash(machineId, command, path, 'at length');
        return success ? stdout.trim() : null;
    };
    const [changes, branch, submodules, root, worktrees] = await Promise.all([
        // The user's git settings may hide new files, or list each of the thousands in a new folder.
        ask(gitCommand('status', '--porcelain --untracked-files=normal')),
        // Commits that are on no branch would be lost with the worktree, and so would commits in its submodules.
        ask(gitCommand('symbolic-ref', '-q HEAD')),
        ask(gitCommand('submodule', '--quiet foreach pwd')),
        // The worktree's folder as git spells it in its list. `path` may differ, because it may lead through a symbolic
        // link.
        ask(gitCommand('rev-parse', '--show-toplevel')),
        ask(gitCommand('worktree', 'list --porcelain')),
    ]);
    if (branch === null || root === null || worktrees === null) return false;
    return changes === '' && submodules === '' && !worktrees.includes(`\nworktree ${root}/`);
}

/** Removes a clean worktree that is not needed after all, together with its branch. */
export async function discardWorktree(
    machineId: string,
    repository: string,
    { worktreePath, branchName }: CreateWorktreeResult,
): Promise<void> {
    const { success } = await removeWorktree(machineId, worktreePath);
    // "-d" refuses to delete a branch with commits of its own, which "-D" would delete.
    if (success) await machineBash(machineId, gitCommand('branch', `-d ${branchName}`), repository);
}
