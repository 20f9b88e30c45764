/*
 * Stores the projects of an account, with their full pictures in a separate map under the same
 * ids. Creating and changing go through one method that replaces the whole entry and raises its
 * versions. The updates carry only the project id, and the route returns the entries for a list of
 * ids.
 */
import type { AccountContext } from '../accountContext';
import { accountRoute, Refusal, type Route } from '../http/route';
import type { ProjectEntry, Sealed } from '../relayTypes';

const MAX_IDS = 100;

export class Projects {
    private entries = new Map<string, ProjectEntry>();
    private pictures = new Map<string, Uint8Array>();

    constructor(private context: AccountContext) {}

    /** Creates the project, or changes it under higher versions. Pushes "new-project" or "update-project". */
    put(
        project: Pick<ProjectEntry, 'id' | 'externalId' | 'metadata' | 'dataEncryptionKey'> & {
            avatar?: { preview: Sealed; picture: Uint8Array } | null;
        },
    ): ProjectEntry {
        const { avatar, ...fields } = project;
        const earlier = this.entries.get(project.id);
        const now = this.context.now();
        // Nothing but versions and `createdAt` is carried over from the earlier entry, so leaving
        // out `avatar` removes the picture. A given avatar gets a new `ref` even if the picture is
        // the same, and its version goes from 2 to 3, or starts at 1 if the earlier entry had
        // none.
        const entry: ProjectEntry = {
            ...fields,
            metadataVersion: (earlier?.metadataVersion ?? 0) + 1,
            avatar: avatar
                ? { ref: this.context.newId(), preview: avatar.preview, version: (earlier?.avatar?.version ?? 0) + 1 }
                : null,
            createdAt: earlier?.createdAt ?? now,
            updatedAt: now,
            seq: 0,
        };
        this.entries.set(entry.id, entry);
        // Keeps the two maps in step: a full picture exists exactly when the entry has an avatar.
        if (avatar) {
            this.pictures.set(entry.id, avatar.picture);
        } else {
            this.pictures.delete(entry.id);
        }
        this.context.push(entry, () => ({ t: earlier ? 'update-project' : 'new-project', projectId: entry.id }));
        return entry;
    }

    get(projectId: string): ProjectEntry | undefined {
        return this.entries.get(projectId);
    }

    remove(projectId: string): void {
        // `delete` returns false for an unknown id, so removing a project twice pushes one update.
        if (this.entries.delete(projectId)) {
            this.pictures.delete(projectId);
            this.context.push(null, () => ({ t: 'delete-project', projectId }));
        }
    }

    picture(projectId: string): Uint8Array | undefined {
        return this.pictures.get(projectId);
    }
}

export const projectRoutes: Route[] = [
    accountRoute({
        method: 'GET',
        path: '/v1/projects',
        answer: ({ account, query }) => {
            const ids = query.get('ids')?.split(',') ?? [];
            // A missing parameter gives an empty list, while an empty one splits into a single
            // empty id. Both are refused, and so is a gap as in `a,,b`.
            if (ids.length === 0 || ids.length > MAX_IDS || ids.includes('')) {
                throw new Refusal(400, `Expected 1 to ${MAX_IDS} ids`);
            }
            // Unknown ids are left out without an error, so the answer can be shorter than the
            // request. The order is that of the request.
            return { projects: ids.map((id) => account.projects.get(id)).filter((project) => project !== undefined) };
        },
    }),
];
