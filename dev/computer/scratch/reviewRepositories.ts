/*
 * Builds two working copies on top of the clean repository. Each first commits and pushes its
 * starting files, so that `origin/main` contains them and only what is written afterwards counts
 * as a change.
 */
import { rmSync, symlinkSync } from 'node:fs';
import { join } from 'node:path';
import { drawBadge } from './png';
import { createCleanRepository, type Repository } from './repository';
import type { ScratchArea } from './scratchArea';

/**
 * Each line has its own number, so no two are alike, and another `word` changes all of them.
 */
const program = (lines: number, word = 'step') =>
    Array.from({ length: lines }, (_, at) => `export const ${word}${at + 1} = walk('on', ${at + 1});\n`).join('');

const badge = (red: number, green: number, blue: number) => drawBadge(64, [red, green, blue], [244, 244, 244]);

/**
 * Changes that make a list of diffs hard: pictures, long files, and names with characters that git or a shell
 * interprets.
 */
export async function createReviewRepository(area: ScratchArea, name: string): Promise<Repository> {
    const repository = await createCleanRepository(area, name);
    // As a git pattern `[id].tsx` also matches `i.tsx`. Later they gain one and two lines, so a
    // mix-up shows. An unquoted `$(touch x)` would be run by a shell.
    await repository.commit('Grow', {
        '[id].tsx': 'bracket\n',
        'i.tsx': 'letter\n',
        ':colon': 'colon\n',
        '$(touch x) +%20= Ж.txt': 'odd\n',
        'gone.png': badge(120, 120, 120),
        // Two files with the same name, at the top and in a folder.
        'icon.png': badge(200, 160, 0),
        'src/icon.png': badge(33, 99, 214),
        'src/distant.ts': program(900),
        'bundle.min.js': 'var a=0;\n',
    });
    await repository.git('push', '--quiet');
    await repository.git('mv', 'old.txt', 'new.txt');
    repository.write({ 'src/a.txt': 'one\n2\nthree\nfour\nfive\nsix\nseven\neight\n', 'staged.txt': 'staged\n' });
    // Stages everything so far; the deletions and writes below stay unstaged. `src/a.txt` is
    // therefore changed in both places.
    await repository.git('add', '--all');
    for (const gone of ['gone.png', 'package.json']) rmSync(join(repository.path, gone));
    repository.write({
        '[id].tsx': 'bracket\nmore\n',
        'i.tsx': 'letter\nother\nand another\n',
        ':colon': 'colon\nsemicolon\n',
        '$(touch x) +%20= Ж.txt': 'odd\nodder\n',
        'log:3': 'third log\nfourth line\n',
        'with blank "q".txt': 'quoted "twice"\n',
        'empty.txt': '',
        'fresh.png': badge(30, 160, 90),
        'src/a.txt': 'one\n2\nthree\nfour\nfive\nsix\nseven\neight\nnine\n',
        'src/icon.png': badge(214, 66, 33),
        'src/distant.ts': program(900).replace('step5 ', 'early ').replace('step880 ', 'late '),
        'src/long.ts': program(900),
        'src/huge.ts': program(2412),
        'bundle.min.js': `${'var a=function(b){return b+1};'.repeat(4_000)}\n`,
    });
    return repository;
}

/** Changes that Kez's comparison does not show. It only says why. */
export async function createUnshowableRepository(area: ScratchArea, name: string): Promise<Repository> {
    const repository = await createCleanRepository(area, name);
    await repository.commit('Grow', { 'rewritten.ts': program(3_000) });
    await repository.git('push', '--quiet');
    // All 3000 lines differ from the committed ones, so the diff has 3000 removed and 3000 added.
    repository.write({
        'rewritten.ts': program(3_000, 'stride'),
        'latin1.txt': Buffer.from('un café\n', 'latin1'),
        'data.bin': Buffer.from([0, 1, 2, 3]),
    });
    rmSync(join(repository.path, 'old.txt'));
    // A link in place of a regular file is a change of type to git, not a modification.
    symlinkSync('README.md', join(repository.path, 'old.txt'));
    await repository.git('clone', '--quiet', '.', 'vendor');
    // The clone has its own `.git`, so git records just its commit, with mode 160000, which
    // `readGitState` reports as `submodule`.
    await repository.git('add', '--no-warn-embedded-repo', 'vendor');
    return repository;
}
