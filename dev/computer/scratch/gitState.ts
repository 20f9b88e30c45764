/*
 * Collects what a changes view needs to know about a repository: branch facts, the changed files
 * and their line counts. `readGitState` finds the base commit, lets `changesSince` parse the
 * tracked changes since then, marks each as staged, unstaged or conflicted, and appends the
 * untracked files. Without a base the facts remain, but the list is empty. A failing git command
 * counts as an answer, null, and does not throw.
 */
import { lstatSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { ScratchArea } from './scratchArea';
import { runShell } from './shell';

type FileStatus =
    'added' | 'conflicted' | 'copied' | 'deleted' | 'modified' | 'renamed' | 'submodule' | 'type_changed' | 'untracked';

interface ChangedFile {
    path: string;
    previousPath?: string;
    status: FileStatus;
    staged: boolean;
    unstaged: boolean;
    binary: boolean;
    /**
     * Both counts are absent for binary files and for untracked files that were not read; the sums
     * take them as 0.
     */
    insertions?: number;
    deletions?: number;
}

/** More changed files than this are counted, but not listed. */
const MOST_FILES = 500;
const STATUSES: Record<string, FileStatus> = {
    A: 'added',
    C: 'copied',
    D: 'deleted',
    M: 'modified',
    R: 'renamed',
    T: 'type_changed',
    U: 'conflicted',
};

/** Returns git's output, or null if git failed. */
type Git = (args: string) => Promise<string | null>;

/** Compares the workspace with the commit at which it branched off origin/main. Returns null outside a repository. */
export async function readGitState(area: ScratchArea, folder: string) {
    const git: Git = async (args) => {
        const answer = await runShell(area, `git ${args}`, folder);
        return answer.success ? answer.stdout : null;
    };
    // With `-z` git ends each path with a NUL and does not quote it. The empty text after the last
    // NUL is filtered out.
    const names = async (args: string) => new Set(((await git(args)) ?? '').split('\0').filter(Boolean));

    if ((await git('rev-parse --is-inside-work-tree')) === null) return null;
    const head = (await git('rev-parse --verify --quiet HEAD'))?.trim() ?? null;
    // Fails on a detached HEAD, which is why a null branch means `detached`.
    const branch = (await git('symbolic-ref --short --quiet HEAD'))?.trim() ?? null;
    const upstream = (await git('rev-parse --abbrev-ref --symbolic-full-name @{upstream}'))?.trim() ?? null;
    const distance = upstream && (await git('rev-list --left-right --count HEAD...@{upstream}'));
    // Git prints the commits only in HEAD first: "1\t2\n" gives 1 ahead and 2 behind. Without an
    // upstream both stay 0.
    const [ahead = 0, behind = 0] = distance ? distance.trim().split('\t').map(Number) : [];
    const base = (await git('merge-base HEAD origin/main'))?.trim() ?? null;
    const facts = { branch, detached: branch === null, head, upstream, ahead, behind };

    const files = base ? await changesSince(git, base) : [];
    const [staged, unstaged, conflicts, untracked] = await Promise.all([
        names('diff --cached --name-only --relative -z'),
        names('diff --name-only --relative -z'),
        names('diff --name-only --relative --diff-filter=U -z'),
        names('ls-files --others --exclude-standard -z'),
    ]);
    // A file changed only in commits since the base is in none of these sets, so both flags stay
    // false.
    for (const file of files) {
        file.staged = staged.has(file.path);
        file.unstaged = unstaged.has(file.path);
        if (conflicts.has(file.path)) file.status = 'conflicted';
    }
    // Untracked files come last, so the cut to 500 drops them first. Only the first 500 are read
    // for their lines; from the 501st on the sums are incomplete, and `countsExact` says so.
    if (base) files.push(...[...untracked].map((path, index) => untrackedFile(folder, path, index < MOST_FILES)));
    const sum = (count: 'insertions' | 'deletions') => files.reduce((total, file) => total + (file[count] ?? 0), 0);
    return {
        facts,
        comparison: base ? ('ready' as const) : ('unavailable' as const),
        base,
        changedFiles: files.length,
        insertions: sum('insertions'),
        deletions: sum('deletions'),
        countsExact: untracked.size <= MOST_FILES,
        conflicted: conflicts.size > 0,
        files: files.slice(0, MOST_FILES),
        filesTruncated: files.length > MOST_FILES,
        scannedAt: Date.now(),
    };
}

async function changesSince(git: Git, base: string): Promise<ChangedFile[]> {
    // Git prints all `--raw` records before the `--numstat` ones, so each file is in the map
    // before its counts arrive.
    const fields = ((await git(`diff --raw --numstat --find-renames --relative -z ${base}`)) ?? '').split('\0');
    const files = new Map<string, ChangedFile>();
    for (let next = fields.shift(); next; next = fields.shift()) {
        if (next.startsWith(':')) {
            // ":<old mode> <new mode> <old id> <new id> <letter and likeness>", then one path, or two of a rename.
            const [, newMode, , , letter = 'M'] = next.split(' ');
            const first = fields.shift()!;
            // A rename has a letter with its likeness, such as `R100`, and gives the old path
            // first. The map is keyed by the new one.
            const moved = letter[0] === 'R' || letter[0] === 'C';
            const path = moved ? fields.shift()! : first;
            files.set(path, {
                path,
                ...(moved && { previousPath: first }),
                status: newMode === '160000' ? 'submodule' : (STATUSES[letter[0]!] ?? 'modified'),
                staged: false,
                unstaged: false,
                binary: false,
            });
            continue;
        }
        // "<added> <removed> <path>" with tabs; the two paths of a rename follow after an empty one.
        const [added, removed, name] = next.split('\t');
        // For a rename the fields are "0\t0\t", "old.txt", "new.txt": this drops the old path, and
        // the next line takes the new one as the key.
        if (!name) fields.shift();
        const file = files.get(name || fields.shift()!);
        if (!file) continue;
        // Git writes "-" for both counts of a binary file.
        file.binary = added === '-';
        if (!file.binary) Object.assign(file, { insertions: Number(added), deletions: Number(removed) });
    }
    return [...files.values()];
}

function untrackedFile(folder: string, path: string, count: boolean): ChangedFile {
    const file: ChangedFile = { path, status: 'untracked', staged: false, unstaged: true, binary: false };
    // A link is not followed: it may lead out of the scratch area.
    if (!count || !lstatSync(join(folder, path)).isFile()) return file;
    const content = readFileSync(join(folder, path));
    // A NUL among the first 8000 bytes marks a binary file, as in git itself.
    if (content.subarray(0, 8000).includes(0)) return { ...file, binary: true };
    const lines = content.toString('utf8').split('\n');
    // "a\nb\n" splits into three parts, the last one empty, and counts as 2 lines; "a\nb" also
    // counts as 2, and an empty file as 0.
    return { ...file, insertions: lines.at(-1) === '' ? lines.length - 1 : lines.length, deletions: 0 };
}
