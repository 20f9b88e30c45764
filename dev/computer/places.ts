/*
 * Translates between folders on the computer and the ids by which a `KezTarget` names projects and
 * workspaces. `projectOf` turns a folder into a project id, remembers the path under it and
 * registers the project at the relay when the account lacks it. `folderOf` goes the other way:
 * projects come from that remembered map, workspaces from the computer's current sessions. A
 * project can therefore be resolved here only after `projectOf` has seen one of its folders.
 */
import { basename } from 'node:path';
import { encryptBlob } from '@/encryption/blob';
import type { Computer } from './computer';
import { PICTURE_PREVIEW } from './media/samples';
import { projectId, projectPath, workspaceId } from './records/placeIds';
import { createWorktree } from './scratch/worktree';

export type KezTarget =
    | { kind: 'newWorkspace'; projectId: string }
    | { kind: 'project'; id: string }
    | { kind: 'workspace'; id: string }
    | { kind: 'bot'; name: string };

/** Knows the folders of Kez's projects and workspaces. */
export class Places {
    /**
     * From project id to project path. Only `projectOf` fills it; a call to `register` alone does
     * not make the project known to `folderOf`.
     */
    private readonly projects = new Map<string, string>();

    constructor(private readonly computer: Computer) {}

    /** Returns the id of a folder's project. Registers the project at the relay if it is new. */
    async projectOf(folder: string): Promise<string> {
        // Reduces a worktree to its project first: `/home/ada/shop` and a worktree inside it both
        // give the id `project-shop`.
        const path = projectPath(folder);
        const id = projectId(path);
        // Set before the relay is asked, so that a project which the account already holds becomes
        // known here too.
        this.projects.set(id, path);
        if (!this.computer.account.projects.get(id)) await this.register(path);
        return id;
    }

    /** Without `picture`, the project loses the picture that it had. */
    async register(path: string, picture?: Uint8Array): Promise<void> {
        const { account, keys } = this.computer;
        // One seal serves the whole record: the metadata, the preview and the picture all depend
        // on it, and its data key is stored beside them.
        const seal = keys.newSeal();
        const id = projectId(path);
        account.projects.put({
            id,
            externalId: id,
            metadata: await seal.seal({ name: basename(path), kind: 'git' }),
            dataEncryptionKey: seal.dataEncryptionKey,
            avatar: picture && {
                preview: await seal.seal(PICTURE_PREVIEW),
                picture: encryptBlob(picture, seal.blobKey),
            },
        });
    }

    async folderOf(target: KezTarget): Promise<string> {
        switch (target.kind) {
            case 'project':
                return this.known(this.projects.get(target.id), 'project');
            case 'newWorkspace':
                return createWorktree(
                    this.computer.scratch,
                    this.known(this.projects.get(target.projectId), 'project'),
                    `kez-${this.computer.pace.id().slice(0, 6)}`,
                );
            case 'workspace': {
                const sessions = [...this.computer.sessions.values()];
                // Workspace ids are not stored. Each session's path is turned into an id again and
                // compared, so a workspace is known only while a session has its folder as path.
                return this.known(sessions.find(({ path }) => workspaceId(path) === target.id)?.path, 'workspace');
            }
            case 'bot':
                return this.computer.scratch.home;
        }
    }

    private known(folder: string | undefined, what: string): string {
        if (!folder) throw new Error(`Kez does not know this ${what}`);
        return folder;
    }
}
