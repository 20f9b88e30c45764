import { createStore } from 'zustand/vanilla';
import { askForWorktrees, type WorktreeEntry } from './worktrees';

interface Folder {
    machineId: string;
    path: string;
}

/** The worktrees of the folder that a screen shows now. */
export class WorktreeList {
    readonly entries = createStore<readonly WorktreeEntry[]>(() => []);
    /** The folder whose worktrees `entries` holds. Null while the computer is being asked, and if it did not answer. */
    readonly listed = createStore<Folder | null>(() => null);
    private folder: Folder | null = null;
    /** The number of the newest question. Answers to earlier ones are ignored. */
    private question = 0;

    /** The previous list stays until the answer comes; without a folder the list is empty at once. */
    show(machineId: string | null, path: string | null): void {
        this.folder = machineId && path ? { machineId, path } : null;
        this.refresh();
    }

    readonly refresh = (): void => {
        const question = ++this.question;
        const { folder } = this;
        this.listed.setState(null, true);
        if (!folder) {
            this.entries.setState([], true);
            return;
        }
        void askForWorktrees(folder.machineId, folder.path).then((entries) => {
            if (question !== this.question) return;
            this.entries.setState(entries ?? [], true);
            if (entries) this.listed.setState(folder, true);
        });
    };

    /** Ignores an answer that is still on its way. */
    readonly leave = (): void => {
        this.question++;
    };
}
