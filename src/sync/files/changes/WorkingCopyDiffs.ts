import { deepEqual } from '@/utils/values/deepEqual';
import type { GitFileStatus, GitStatusFiles } from '../../records';
import { hasBinaryExtension } from '../fileKinds';
import type { DiffListItem } from './diffListItem';
import { fetchWorkingCopyFile, type LegacyFileResult, UNCHANGED } from './fetchWorkingCopyFile';
import { MAX_GIT_PREVIEW_BYTES } from './previewLimits';
import { lettersOf, listChangedFiles, listedItem, workingCopyItem } from './workingCopyItems';

const FILES_AT_A_TIME = 4;
/** Closed files leave places free, so that an opened file never waits behind them. */
const AHEAD_AT_A_TIME = 2;
const MOST_AHEAD = 2 * 1024 * 1024;
const MOST_KEPT = 16 * 1024 * 1024;
/** The list has to rest for this long before files in sight are fetched. Rows that only fly past are not. */
const REST_MS = 300;
/**
 * Every new list makes the view walk over all files. So the results of closed files, for which nobody waits, are
 * gathered for this long.
 */
const GATHER_MS = 100;

interface Entry {
    file: GitFileStatus;
    item: DiffListItem;
    /** The number of characters that the item holds. */
    letters: number;
    usedAt: number;
    /**
     * The file is fetched when its turn comes. After a failure it is due again only when it is opened, or when git has
     * been asked again.
     */
    isDue: boolean;
    /** Each file has one fetch at a time. If the file becomes due meanwhile, the next fetch follows. */
    isLoading: boolean;
    /** Ends the fetch of a long text when the file is closed or no longer listed. */
    fetching?: AbortController;
    /** The computer did not answer, and the item says so until the next fetch begins. */
    isSilent: boolean;
}

/**
 * The diffs of a working copy's changed files, fetched through the session's shell. Git's list already has the counts
 * of the files that git tracks. So a text is fetched only for a file that is opened, or that is new and in sight.
 */
export class WorkingCopyDiffs {
    private status: GitStatusFiles | undefined;
    private entries: ReadonlyMap<string, Entry> = new Map();
    private readonly opened = new Set<string>();
    private readonly whole = new Set<string>();
    /** The open files for which `askAnew` was called. */
    private readonly doubted = new Set<string>();
    private inSight: readonly string[] = [];
    private running = 0;
    private uses = 0;
    private resting: ReturnType<typeof setTimeout> | undefined;
    private publishing: ReturnType<typeof setTimeout> | undefined;

    constructor(
        private readonly sessionId: string,
        private readonly onItems: (items: DiffListItem[]) => void,
        /**
         * Asks git for a new list. Called when the diff of an open file is empty although the file is listed as
         * changed: the list may be out of date.
         */
        private readonly askAnew: () => void,
    ) {}

    /** Takes git's list. An open file keeps its earlier diff until the new one has arrived. */
    readonly list = (status: GitStatusFiles): void => {
        if (status === this.status) return;
        this.status = status;
        const entries = new Map<string, Entry>();
        for (const file of listChangedFiles(status)) {
            const known = this.entries.get(file.fullPath);
            const entry = known ?? {
                file,
                item: listedItem(file),
                letters: 0,
                usedAt: 0,
                isDue: true,
                isLoading: false,
                isSilent: false,
            };
            entries.set(file.fullPath, entry);
            if (deepEqual(entry.file, file)) continue;
            entry.file = file;
            this.outdate(entry);
        }
        for (const [path, { fetching }] of this.entries) if (!entries.has(path)) fetching?.abort();
        this.entries = entries;
        this.publish();
        this.startNext();
    };

    /**
     * Called when git has been asked again. Even if its list is the same, what was fetched before may be out of date: the
     * agent may have replaced lines by as many others.
     */
    readonly renew = (status: GitStatusFiles): void => {
        for (const entry of this.entries.values()) this.outdate(entry);
        this.status = undefined;
        this.list(status);
    };

    readonly setInSight = (paths: readonly string[]): void => {
        this.inSight = paths;
        clearTimeout(this.resting);
        this.resting = setTimeout(() => {
            this.resting = undefined;
            this.startNext();
        }, REST_MS);
    };

    /** A file is fetched each time it is opened, because the agent may have changed it meanwhile. */
    readonly setOpen = (path: string, isOpen: boolean): void => {
        this.doubted.delete(path);
        if (isOpen) this.opened.add(path);
        else this.opened.delete(path);
        const entry = this.entries.get(path);
        if (!entry) return;
        entry.usedAt = ++this.uses;
        if (!isOpen) entry.fetching?.abort();
        else if (!entry.isLoading) entry.isDue = true;
        this.dropOldTexts();
        this.startNext();
    };

    /** Shows all lines of a file. This cannot be undone. */
    readonly showWhole = (path: string): void => {
        const entry = this.entries.get(path);
        if (!entry || this.whole.has(path)) return;
        this.whole.add(path);
        entry.isDue = true;
        this.startNext();
    };

    /** After this, nothing more is fetched or reported. */
    stop(): void {
        clearTimeout(this.resting);
        clearTimeout(this.publishing);
        for (const { fetching } of this.entries.values()) fetching?.abort();
        this.status = undefined;
        this.entries = new Map();
    }

    private outdate(entry: Entry): void {
        entry.isDue = true;
        if (!this.opened.has(entry.file.fullPath)) forgetTexts(entry);
    }

    private startNext(): void {
        while (this.running < FILES_AT_A_TIME) {
            const entry = this.nextOpened() ?? this.nextAhead();
            if (!entry) return;
            void this.load(entry);
        }
    }

    private nextOpened(): Entry | undefined {
        for (const path of this.opened) {
            const entry = this.entries.get(path);
            if (entry?.isDue && !entry.isLoading) return entry;
        }
        return undefined;
    }

    private nextAhead(): Entry | undefined {
        if (this.resting !== undefined || this.running >= AHEAD_AT_A_TIME) return undefined;
        const closed = this.inSight
            .filter((path) => !this.opened.has(path))
            .flatMap((path) => this.entries.get(path) ?? []);
        const taken = closed.reduce(
            (sum, { isLoading, letters }) => sum + (isLoading ? MAX_GIT_PREVIEW_BYTES : letters),
            0,
        );
        if (taken + MAX_GIT_PREVIEW_BYTES > MOST_AHEAD) return undefined;
        return closed.find(
            ({ isDue, isLoading, file: { status, fullPath } }) =>
                isDue && !isLoading && status === 'untracked' && !hasBinaryExtension(fullPath),
        );
    }

    private async load(entry: Entry): Promise<void> {
        const { file } = entry;
        entry.isDue = false;
        entry.isLoading = true;
        this.running++;
        if (entry.isSilent) {
            entry.isSilent = false;
            entry.item = { ...entry.item, error: null };
            this.publish();
        }
        const isWhole = this.whole.has(file.fullPath);
        const fetching = new AbortController();
        const { signal } = fetching;
        entry.fetching = fetching;
        const result = await fetchWorkingCopyFile(this.sessionId, file, isWhole, signal);
        this.running--;
        entry.isLoading = false;
        if (signal.aborted && result.error !== null) {
            entry.isDue = true;
            this.startNext();
            return;
        }
        // An open file shows this result even if it is due again. While an agent works, it may always be due again
        // before a slow line has brought its diff.
        const isOpen = this.opened.has(file.fullPath);
        if (isOpen || !entry.isDue) {
            if (this.mayShow(result, entry)) {
                entry.item = workingCopyItem(result, isWhole);
                entry.isSilent = result.isSilence === true;
            }
            const { item } = entry;
            entry.letters = lettersOf(item);
            entry.usedAt = ++this.uses;
            this.dropOldTexts();
            if (isOpen) this.publish();
            else this.publishing ??= setTimeout(() => this.publish(), GATHER_MS);
        }
        this.startNext();
    }

    private mayShow({ isSilence, content }: LegacyFileResult, { file: { fullPath }, item }: Entry): boolean {
        // A computer that does not answer says nothing about the file, so what is shown already stays.
        if (isSilence) return !(item.source || item.image || item.message);
        if (content !== UNCHANGED || !this.opened.has(fullPath) || this.doubted.has(fullPath)) return true;
        this.doubted.add(fullPath);
        this.askAnew();
        return false;
    }

    /**
     * If all texts together exceed the limit, closed files lose theirs, beginning with those that were not used for
     * longest.
     */
    private dropOldTexts(): void {
        const holding = [...this.entries.values()].filter(({ letters }) => letters > 0);
        let sum = holding.reduce((total, { letters }) => total + letters, 0);
        if (sum <= MOST_KEPT) return;
        for (const entry of holding.sort((a, b) => a.usedAt - b.usedAt)) {
            if (sum <= MOST_KEPT) return;
            if (this.opened.has(entry.file.fullPath)) continue;
            sum -= entry.letters;
            forgetTexts(entry);
        }
    }

    private publish(): void {
        clearTimeout(this.publishing);
        this.publishing = undefined;
        if (this.status) this.onItems(Array.from(this.entries.values(), ({ item }) => item));
    }
}

/** Removes the texts but keeps the counts. Those of a new file are known only from its text. */
function forgetTexts(entry: Entry): void {
    const { file, item } = entry;
    const { additions } = file.status === 'untracked' ? item : listedItem(file);
    entry.item = { ...listedItem(file), additions };
    entry.letters = 0;
}
