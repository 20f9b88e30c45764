import { createStore } from 'zustand/vanilla';
import { askForWorktrees, type WorktreeEntry } from './worktrees';

interface Folder {
    machineId: string;
    path: string;
}

/** The worktrees of the folder that a screen shows now. */
export class WorktreeList {
    readonly entries = createStore<readonly WorktreeEntry[]>(() => []);
    /** The folder of which the entries are all the worktrees. Null while it is asked, and when the computer did not tell. */
    readonly listed = createStore<Folder | null>(() => null);
    private folder: Folder | null = null;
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

    /** Whatever is still on its way comes to nothing. */
    readonly leave = (): void => {
        this.question++;
    };
}
