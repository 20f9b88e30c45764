/*
 * Prepares a repository in one particular state and starts a `kez` session in it, with the counts
 * of its changes already in the metadata. The order matters: `repositoryFor` creates the changes,
 * `readGitState` counts them, and only then does the session start. For `outdated` the metadata is
 * changed once more afterwards.
 */
import type { Computer } from '../../computer';
import { readGitState } from '../../scratch/gitState';
import {
    createCleanRepository,
    createConflictedRepository,
    createDirtyRepository,
    createLargeFilesRepository,
    type Repository,
} from '../../scratch/repository';
import { createReviewRepository, createUnshowableRepository } from '../../scratch/reviewRepositories';
import { choice, type Scene } from '../scene';

type Kind = 'ready' | 'unavailable' | 'truncated' | 'conflicted' | 'large' | 'review' | 'unshowable' | 'outdated';

/**
 * The methods that an `outdated` session no longer offers.
 */
const GIT_CALLS = ['gitState', 'readFileAtRevision'];

async function repositoryFor(kind: Kind, { scratch, pace }: Computer): Promise<Repository> {
    const name = `kez-${kind}-${pace.id().slice(0, 4)}`;
    switch (kind) {
        case 'review':
            return createReviewRepository(scratch, name);
        case 'unshowable':
            return createUnshowableRepository(scratch, name);
        case 'ready':
        case 'outdated':
            return createDirtyRepository(scratch, name);
        case 'conflicted':
            return createConflictedRepository(scratch, name);
        case 'large':
            return createLargeFilesRepository(scratch, name);
        case 'unavailable': {
            const repository = await createCleanRepository(scratch, name);
            // Removing the remote also removes `origin/main`. `readGitState` then finds no merge
            // base and reports the comparison as `unavailable`.
            await repository.git('remote', 'remove', 'origin');
            return repository;
        }
        case 'truncated': {
            const repository = await createCleanRepository(scratch, name);
            // 600 is more than the 500 files that `readGitState` lists. All are untracked and one
            // line long, so it reports 600 changed files but only 500 insertions, with
            // `countsExact` false.
            const files = Array.from({ length: 600 }, (_, index) => [`generated/${index}.txt`, `${index}\n`]);
            repository.write(Object.fromEntries(files));
            return repository;
        }
    }
}

export const kezGit: Scene = {
    name: 'kez-git',
    usage: 'ready|unavailable|truncated|conflicted|large|review|unshowable|outdated',
    help: "Kez's changes view: without a base, too many files, a stopped merge, files beyond a preview, no git calls",
    run: async (computer, [given]) => {
        const kind = choice(given, [
            'ready',
            'unavailable',
            'truncated',
            'conflicted',
            'large',
            'review',
            'unshowable',
            'outdated',
        ]);
        const { path } = await repositoryFor(kind, computer);
        const state = await readGitState(computer.scratch, path);
        // The state is null if git does not recognise a repository. The session then starts with
        // zero counts that pass as exact.
        const { changedFiles = 0, insertions = 0, deletions = 0, countsExact = true } = state ?? {};
        const session = await computer.startSession({
            harness: 'kez',
            path,
            title: `Changes: ${kind}`,
            metadata: { git: { changedFiles, insertions, deletions, countsExact } },
        });
        if (kind === 'outdated') {
            await session.record.updateMetadata(({ capabilities }) => {
                if (!capabilities) return;
                // Takes out just the two git calls, so every other method stays on offer.
                capabilities.rpcMethods = capabilities.rpcMethods.filter((method) => !GIT_CALLS.includes(method));
            });
        }
        return `Session ${session.id} in ${path}`;
    },
};
