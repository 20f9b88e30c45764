import { execFile } from 'node:child_process';
import { appendFileSync, mkdirSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { promisify } from 'node:util';
import { WORKTREE_DIR } from '@/constants/protocol';
import { drawBadge } from './png';
import type { ScratchArea } from './scratchArea';
import { scratchEnvironment } from './shell';

const run = promisify(execFile);

/** Fixed, so that every computer has the same commits. */
const COMMIT_DATE = '2025-10-09T09:00:00Z';

const LOGIN = `export interface Credentials {
    name: string;
    password: string;
}

/** Signs the user in and gives the session's token. */
export async function login({ name, password }: Credentials): Promise<string> {
    const answer = await fetch('/api/login', { method: 'POST', body: JSON.stringify({ name, password }) });
    if (!answer.ok) throw new Error('Wrong name or password');
    return (await answer.json()).token;
}
`;

const FIRST_FILES: Record<string, string | Buffer> = {
    'README.md': '# App\n\nA small web shop.\n\n- `npm start` serves it\n- `npm test` proves it\n',
    'package.json': `${JSON.stringify({ name: 'app', version: '1.0.0', scripts: { test: 'node --test' } }, null, 2)}\n`,
    'src/a.txt': 'one\ntwo\nthree\nfour\nfive\nsix\nseven\neight\n',
    'src/login.ts': LOGIN,
    'src/login.test.ts':
        "import { login } from './login';\n\ntest('signs in', async () => {\n    await login({ name: 'ada', password: 'x' });\n});\n",
    'old.txt': 'This file gets\na better name,\nand keeps its content.\n',
    'db/schema.sql':
        'CREATE TABLE users (\n    id INTEGER PRIMARY KEY,\n    name TEXT NOT NULL\n);\n-- note\nCREATE INDEX users_name ON users (name);\n',
    'assets/icons/logo.png': drawBadge(64, [33, 99, 214], [240, 244, 255]),
    'with blank "q".txt': 'quoted\n',
    'café.txt': 'un café\n',
    'log:3': 'third log\n',
};

/** Windows has no files with these letters in their names. */
const isRefused = (name: string) => process.platform === 'win32' && /[<>:"|?*]/.test(name);

/** One repository of the scratch area, driven by real git. */
export class Repository {
    constructor(
        private readonly area: ScratchArea,
        readonly path: string,
    ) {}

    async git(...args: string[]): Promise<string> {
        if (!this.area.hasGit) throw new Error('There is no usable git here');
        const env = { ...scratchEnvironment(this.area), GIT_AUTHOR_DATE: COMMIT_DATE, GIT_COMMITTER_DATE: COMMIT_DATE };
        return (await run('git', args, { cwd: this.path, env, maxBuffer: 64 * 1024 * 1024 })).stdout;
    }

    write(files: Record<string, string | Buffer>): void {
        for (const [name, content] of Object.entries(files)) {
            if (isRefused(name)) continue;
            const path = join(this.path, name);
            mkdirSync(dirname(path), { recursive: true });
            writeFileSync(path, content);
        }
    }

    async commit(message: string, files: Record<string, string | Buffer> = {}): Promise<void> {
        this.write(files);
        await this.git('add', '--all');
        await this.git('commit', '--quiet', '--message', message);
    }
}

/**
 * A repository without changes, at the same commit as its upstream. Where git does not work it fails, and leaves a plain
 * folder with the same files.
 */
export async function createCleanRepository(area: ScratchArea, name: string): Promise<Repository> {
    const repository = new Repository(area, join(area.home, name));
    repository.write(FIRST_FILES);
    await repository.git('init', '--quiet', '--initial-branch=main').catch((error) => {
        area.hasGit = false;
        throw error;
    });
    // Otherwise git would report the worktrees as an untracked folder.
    appendFileSync(join(repository.path, '.git', 'info', 'exclude'), `/${WORKTREE_DIR.split('/')[0]}/\n`);
    await repository.commit('First version');
    const remote = join(area.root, 'remotes', `${name}.git`);
    await repository.git('init', '--quiet', '--bare', '--initial-branch=main', remote);
    await repository.git('remote', 'add', 'origin', remote);
    // A repository of this name that was deleted may have left its remote.
    await repository.git('push', '--quiet', '--force', '--set-upstream', 'origin', 'main');
    return repository;
}

/** A working copy with one of everything that a list of changes, a diff or a file view has to cope with. */
export async function createDirtyRepository(area: ScratchArea, name: string): Promise<Repository> {
    const repository = await createCleanRepository(area, name);
    await repository.commit('Say how to contribute', { 'CONTRIBUTING.md': 'Open a pull request.\n' });
    await repository.git('push', '--quiet');
    await repository.git('reset', '--quiet', '--hard', 'HEAD~1');
    await repository.commit('Count the visits', { 'src/visits.ts': 'export let visits = 0;\n' });

    repository.write({ 'README.md': '# App\n\nNot ready to show.\n' });
    await repository.git('stash', 'push', '--quiet', '--message', 'half a readme');

    repository.write({ 'src/a.txt': 'one\n2\nthree\nfour\nfive\nsix\nseven\neight\n' });
    await repository.git('add', 'src/a.txt');
    await repository.git('mv', 'old.txt', 'new.txt');
    repository.write({
        'src/a.txt': 'one\n2\nthree\nfour\nfive\nsix\nseven\neight\nnine\n',
        'db/schema.sql': String(FIRST_FILES['db/schema.sql']).replace('-- note\n', ''),
        'assets/icons/logo.png': drawBadge(64, [214, 66, 33], [255, 244, 240]),
        'with blank "q".txt': 'quoted "twice"\n',
        'café.txt': 'un café crème\n',
        'log:3': 'third log\nfourth line\n',
        'untracked.txt': 'Nobody knows me yet.\n',
        'untracked.bin': Buffer.from([0, 1, 2, 3, 0, 255, 254, 0]),
        'empty.txt': '',
    });
    return repository;
}

/** A merge that stopped half-way. */
export async function createConflictedRepository(area: ScratchArea, name: string): Promise<Repository> {
    const repository = await createCleanRepository(area, name);
    await repository.git('switch', '--quiet', '--create', 'other');
    await repository.commit('Rename two', { 'src/a.txt': 'one\nTWO\nthree\n' });
    await repository.git('switch', '--quiet', 'main');
    await repository.commit('Number two', { 'src/a.txt': 'one\n2\nthree\n' });
    await repository.git('merge', 'other').catch(() => undefined);
    return repository;
}

/**
 * Files exactly at, and just beyond, the limits up to which a phone shows a diff: the bytes of one side, and the lines
 * of both.
 */
export async function createLargeFilesRepository(area: ScratchArea, name: string): Promise<Repository> {
    const repository = await createCleanRepository(area, name);
    const lines = (count: number) => Array.from({ length: count }, (_, index) => `${index}\n`).join('');
    repository.write({
        'exactly-512-kib.txt': 'x'.repeat(512 * 1024),
        'one-byte-more.txt': 'x'.repeat(512 * 1024 + 1),
        'exactly-20000-lines.txt': lines(20_000),
        'one-line-more.txt': lines(20_001),
    });
    return repository;
}
