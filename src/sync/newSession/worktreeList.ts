import { createStore } from 'zustand/vanilla';
import { listWorktrees, type WorktreeEntry } from './worktrees';

/** The worktrees of the folder that a screen shows now. */
export class WorktreeList {
    readonly entries = createStore<readonly WorktreeEntry[]>(() => []);
    private folder: { machineId: string; path: string } | null = null;
    /** Only the answer to the newest question counts. */
    private question = 0;

    /** The previous list stays until the answer comes; without a folder the list is empty at once. */
    show(machineId: string | null, path: string | null): void {
        this.folder = machineId && path ? { machineId, path } : null;
        this.refresh();
    }

    readonly refresh = (): void => {
        const question = ++this.question;
        const { folder } = this;
        if (!folder) {
            this.entries.setState([], true);
            return;
        }
        void listWorktrees(folder.machineId, folder.path).then((entries) => {
            if (question === this.question) this.entries.setState(entries, true);
        });
    };

    /** Whatever is still on its way comes to nothing. */
    readonly leave = (): void => {
        this.question++;
    };
}
