/*
 * Makes a new folder of the wanted kind in the scratch area and starts a session in it.
 * `folderFor` turns the kind into a path, and `run` hands that path to `startSession`, so the
 * folder and its changes exist before the session does.
 */
import { mkdirSync } from 'node:fs';
import type { Computer } from '../../computer';
import { createCleanRepository, createDirtyRepository } from '../../scratch/repository';
import { createReviewRepository } from '../../scratch/reviewRepositories';
import { choice, type Scene } from '../scene';

type Kind = 'dirty' | 'clean' | 'none' | 'subfolder' | 'review' | 'review-subfolder';

async function folderFor(kind: Kind, { scratch, pace }: Computer): Promise<string> {
    // The piece of a fresh id keeps runs of the same kind apart. In a folder that already held
    // such a repository, adding the remote `origin` again would fail.
    const name = `${kind}-${pace.id().slice(0, 4)}`;
    switch (kind) {
        case 'dirty':
            return (await createDirtyRepository(scratch, name)).path;
        case 'clean':
            return (await createCleanRepository(scratch, name)).path;
        case 'subfolder':
            return `${(await createDirtyRepository(scratch, name)).path}/src`;
        case 'review':
            return (await createReviewRepository(scratch, name)).path;
        case 'review-subfolder':
            return `${(await createReviewRepository(scratch, name)).path}/src`;
        case 'none': {
            const folder = scratch.inside(name);
            // Without `recursive` this throws if the folder exists, so the session gets an empty
            // one.
            mkdirSync(folder);
            return folder;
        }
    }
}

export const git: Scene = {
    name: 'git',
    usage: 'dirty|clean|none|subfolder|review|review-subfolder',
    help: 'A session with one of every change, with none, outside git, below the top, or with hard diffs to review',
    run: async (computer, [given]) => {
        const kind = choice(given, ['dirty', 'clean', 'none', 'subfolder', 'review', 'review-subfolder']);
        const path = await folderFor(kind, computer);
        const session = await computer.startSession({
            path,
            title: `Git: ${kind}`,
        });
        return `Session ${session.id} in ${path}`;
    },
};
