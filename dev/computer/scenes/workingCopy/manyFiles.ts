/*
 * Starts a session in a repository whose last commit holds a great many paths that have no files
 * on the disk. The list of paths has to be written before the script in `ADD` runs, which reads it
 * twice: to fill the index, and to mark the entries as skipped.
 */
import { writeFile } from 'node:fs/promises';
import { manyPaths } from '../../scratch/manyPaths';
import { createCleanRepository } from '../../scratch/repository';
import { runShell } from '../../scratch/shell';
import { count, type Scene } from '../scene';

/**
 * Only git knows these files, as in a sparse checkout. Writing them to the disk and deleting them would take minutes.
 */
const ADD = `empty=$(git hash-object -w --stdin </dev/null) &&
sed "s/^/100644 $empty\t/" .git/paths | git update-index --add --index-info &&
git update-index --skip-worktree --stdin <.git/paths &&
git commit --quiet --message 'Many files'`;

export const manyFiles: Scene = {
    name: 'many-files',
    usage: '[50000]',
    help: 'A session in a repository with so many files: type "@" in its composer',
    run: async (computer, [given]) => {
        const paths = manyPaths(count(given, 50_000));
        const { path } = await createCleanRepository(computer.scratch, `many-${computer.pace.id().slice(0, 4)}`);
        // Inside `.git` the list does not show up as an untracked file.
        await writeFile(`${path}/.git/paths`, `${paths.join('\n')}\n`);
        const added = await runShell(computer.scratch, ADD, path);
        // The steps are joined by `&&`, so a failed one stops the rest.
        if (!added.success) throw new Error(added.stderr);
        const session = await computer.startSession({ path, title: `${paths.length} files` });
        return `Session ${session.id} in ${path}`;
    },
};
