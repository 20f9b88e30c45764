import { basename } from 'node:path';
import type { Computer } from './computer';
import { projectId, projectPath, workspaceId } from './records/placeIds';
import { createWorktree } from './scratch/worktree';

export type KezTarget =
    | { kind: 'newWorkspace'; projectId: string }
    | { kind: 'project'; id: string }
    | { kind: 'workspace'; id: string }
    | { kind: 'bot'; name: string };

/** Kez's catalogue: which folder each of its projects and workspaces is. */
export class Places {
    private readonly projects = new Map<string, string>();

    constructor(private readonly computer: Computer) {}

    /** The project of a folder; the relay learns of it when it is new. */
    async projectOf(folder: string): Promise<string> {
        const path = projectPath(folder);
        const id = projectId(path);
        if (!this.computer.account.projects.get(id)) await this.register(id, { name: basename(path), kind: 'git' });
        this.projects.set(id, path);
        return id;
    }

    async register(id: string, metadata: { name: string; kind: string }): Promise<void> {
        const { account, keys } = this.computer;
        const seal = keys.newSeal();
        account.projects.put({
            id,
            externalId: id,
            metadata: await seal.seal(metadata),
            dataEncryptionKey: seal.dataEncryptionKey,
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
