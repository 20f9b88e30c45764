import { deepEqual } from '@/utils/values/deepEqual';
import type { GitFileStatus, GitStatusFiles } from '../../records';
import { hasBinaryExtension } from '../fileKinds';
import type { DiffListItem } from './diffListItem';
import { fetchWorkingCopyFile, type LegacyFileResult, UNCHANGED } from './fetchWorkingCopyFile';
import { MAX_GIT_PREVIEW_BYTES } from './previewLimits';
import { lettersOf, listChangedFiles, listedItem, workingCopyItem } from './workingCopyItems';

const FILES_AT_A_TIME = 4;
/** So that an opened file never waits behind those that nobody has opened. */
const AHEAD_AT_A_TIME = 2;
const MOST_AHEAD = 2 * 1024 * 1024;
const MOST_KEPT = 16 * 1024 * 1024;
/** What flies past a finger is not fetched. */
const REST_MS = 300;
/** Every new list costs its view a walk over all files, so what nobody waits for is gathered. */
const GATHER_MS = 100;

interface Entry {
    file: GitFileStatus;
    item: DiffListItem;
    /** Of the texts that the item holds. */
    letters: number;
    usedAt: number;
    /** Asked for when its turn comes. After a failure only an opening, or the next look at the folder, asks again. */
    isDue: boolean;
    /** One answer at a time. What is due meanwhile comes after it. */
    isLoading: boolean;
}

/**
 * The diffs of a working copy's changed files, fetched through the session's shell. Git's list tells the counts of the
 * files that git knows, so only a file that is opened, or that is new and in sight, has its text fetched.
 */
export class WorkingCopyDiffs {
    private status: GitStatusFiles | undefined;
    private entries: ReadonlyMap<string, Entry> = new Map();
    private readonly opened = new Set<string>();
    private readonly whole = new Set<string>();
    /** The open files for which git's list has been asked for anew. */
    private readonly doubted = new Set<string>();
    private inSight: readonly string[] = [];
    private running = 0;
    private uses = 0;
    private resting: ReturnType<typeof setTimeout> | undefined;
    private publishing: ReturnType<typeof setTimeout> | undefined;
    private shown = new AbortController();

    constructor(
        private readonly sessionId: string,
        private readonly onItems: (items: DiffListItem[]) => void,
        /** Git lists a file and sees no change in it, so its list may be old. */
        private readonly askAnew: () => void,
    ) {}

    /** Takes git's list. A file that is open shows what it had until its new diff is there. */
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
            };
            entries.set(file.fullPath, entry);
            if (deepEqual(entry.file, file)) continue;
            entry.file = file;
            this.outdate(entry);
        }
        this.entries = entries;
        this.publish();
        this.startNext();
    };

    /** Git has been asked again. Also where its list is the same, what was fetched before may be old. */
    readonly renew = (status: GitStatusFiles): void => {
        for (const entry of this.entries.values()) this.outdate(entry);
        this.status = undefined;
        this.list(status);
    };

    /** The agent may have written other lines, of which git counts as many as before. */
    readonly renewOpened = (): void => {
        for (const path of this.opened) {
            const entry = this.entries.get(path);
            if (entry) this.outdate(entry);
        }
        this.startNext();
    };

    readonly setInSight = (paths: readonly string[]): void => {
        this.inSight = paths;
        clearTimeout(this.resting);
        this.resting = setTimeout(() => {
            this.resting = undefined;
            this.startNext();
        }, REST_MS);
    };

    /** A file is asked for whenever it is opened: since it was fetched, the agent may have changed it. */
    readonly setOpen = (path: string, isOpen: boolean): void => {
        this.doubted.delete(path);
        if (isOpen) this.opened.add(path);
        else this.opened.delete(path);
        const entry = this.entries.get(path);
        if (!entry) return;
        entry.usedAt = ++this.uses;
        if (isOpen && !entry.isLoading) entry.isDue = true;
        this.dropOldTexts();
        this.startNext();
    };

    /** The person wants to see all of the file. There is no way back. */
    readonly showWhole = (path: string): void => {
        const entry = this.entries.get(path);
        if (!entry || this.whole.has(path)) return;
        this.whole.add(path);
        entry.isDue = true;
        this.startNext();
    };

    /** Nothing more is asked for or told. */
    stop(): void {
        clearTimeout(this.resting);
        clearTimeout(this.publishing);
        this.shown.abort();
        this.shown = new AbortController();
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
        const isWhole = this.whole.has(file.fullPath);
        const result = await fetchWorkingCopyFile(this.sessionId, file, isWhole, {
            held: entry.item,
            signal: this.shown.signal,
        });
        this.running--;
        entry.isLoading = false;
        // While an agent works, the next look at the folder may always come before a file on a slow line.
        const isOpen = this.opened.has(file.fullPath);
        if (isOpen || !entry.isDue) {
            if (this.mayShow(result, entry)) entry.item = workingCopyItem(result, isWhole);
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
        // A computer that does not answer says nothing against what it said before.
        if (isSilence) return !(item.source || item.image || item.message);
        if (content !== UNCHANGED || !this.opened.has(fullPath) || this.doubted.has(fullPath)) return true;
        this.doubted.add(fullPath);
        this.askAnew();
        return false;
    }

    /** Beyond the limit closed files lose their texts, those first that were not used for longest. */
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

/** The counts stay. Those of a new file are known from its text alone. */
function forgetTexts(entry: Entry): void {
    const { file, item } = entry;
    const { additions } = file.status === 'untracked' ? item : listedItem(file);
    entry.item = { ...listedItem(file), additions };
    entry.letters = 0;
}
