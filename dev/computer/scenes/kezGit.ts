/*
 * Builds a scratch repository in the state that was asked for and starts a Kez session in it. The
 * repository has to exist first, because the session's metadata carries the counts that are read
 * from it. The word for the state also ends up in the repository's name and in the session's
 * title.
 */
import type { Computer } from '../computer';
import { readGitState } from '../scratch/gitState';
import {
    createCleanRepository,
    createConflictedRepository,
    createDirtyRepository,
    createLargeFilesRepository,
    type Repository,
} from '../scratch/repository';
import { choice, type Scene } from './scene';

type Kind = 'ready' | 'unavailable' | 'truncated' | 'conflicted' | 'large';

async function repositoryFor(kind: Kind, { scratch, pace }: Computer): Promise<Repository> {
    // The piece of a new id keeps a second call with the same word from landing in the folder of
    // the first.
    const name = `kez-${kind}-${pace.id().slice(0, 4)}`;
    switch (kind) {
        case 'ready':
            return createDirtyRepository(scratch, name);
        case 'conflicted':
            return createConflictedRepository(scratch, name);
        case 'large':
            return createLargeFilesRepository(scratch, name);
        case 'unavailable': {
            const repository = await createCleanRepository(scratch, name);
            // Git drops the remote-tracking branches together with the remote, so nothing under
            // origin is left to compare with.
            await repository.git('remote', 'remove', 'origin');
            return repository;
        }
        case 'truncated': {
            const repository = await createCleanRepository(scratch, name);
            // Every path is different, from generated/0.txt to generated/599.txt, so all 600
            // survive as keys of the object.
            const files = Array.from({ length: 600 }, (_, index) => [`generated/${index}.txt`, `${index}\n`]);
            repository.write(Object.fromEntries(files));
            return repository;
        }
    }
}

export const kezGit: Scene = {
    name: 'kez-git',
    usage: 'ready|unavailable|truncated|conflicted|large',
    help: "Kez's changes view: without a base, too many files, a stopped merge, files at and over the limits",
    run: async (computer, [given]) => {
        const kind = choice(given, ['ready', 'unavailable', 'truncated', 'conflicted', 'large']);
        const { path } = await repositoryFor(kind, computer);
        const state = await readGitState(computer.scratch, path);
        // If no state could be read, the session starts with zeros that count as exact.
        const { changedFiles = 0, insertions = 0, deletions = 0, countsExact = true } = state ?? {};
        const session = await computer.startSession({
            harness: 'kez',
            path,
            title: `Changes: ${kind}`,
            metadata: { git: { changedFiles, insertions, deletions, countsExact } },
        });
        return `Session ${session.id} in ${path}`;
    },
};
