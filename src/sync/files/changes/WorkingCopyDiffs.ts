import type { GitFileStatus } from '../../records';
import type { DiffListItem } from './diffListItem';
import { FileLoads } from './FileLoads';
import { fetchWorkingCopyFile } from './fetchWorkingCopyFile';
import { workingCopyItem } from './workingCopyItems';

const FILES_AT_A_TIME = 4;
/** Every new list costs its view a walk over all files, so what nobody waits for is gathered for longer. */
const GATHER_MS = { awaited: 16, unseen: 500 };
/** After the first file, so that the list's appearance and the first tap have the thread to themselves. */
const REST_MS = 500;

interface Fetched {
    signature: string;
    item: DiffListItem;
}

const signatureOf = ({ status, isStaged, linesAdded, linesRemoved }: GitFileStatus, isExpanded: boolean) =>
    [status, isStaged, linesAdded, linesRemoved, isExpanded].join();

/** The diffs of a working copy's changed files, fetched through the session's shell and kept while the files stay. */
export class WorkingCopyDiffs {
    private listed: readonly DiffListItem[] = [];
    private fetched = new Map<string, Fetched>();
    private inSight: readonly string[] = [];
    private readonly opened = new Set<string>();
    private due: { at: number; timer: ReturnType<typeof setTimeout> } | undefined;
    private readonly loads = new FileLoads<Fetched>(FILES_AT_A_TIME, (path, result) => {
        const isAwaited = this.isAwaited(result.item);
        if (this.fetched.size === 0) this.loads.rest(REST_MS);
        this.fetched.set(path, result);
        this.publishWithin(isAwaited ? GATHER_MS.awaited : GATHER_MS.unseen);
    });

    /** `onItems` is also told whether any file has arrived yet. An item keeps its identity while it stays the same. */
    constructor(
        private readonly sessionId: string,
        private readonly onItems: (items: DiffListItem[], hasArrived: boolean) => void,
    ) {}

    /** Takes the place of the pass before. A file shows what it had until its new diff is there. */
    startPass(files: readonly GitFileStatus[], expanded: ReadonlySet<string>): void {
        this.stop();
        const paths = new Set(files.map(({ fullPath }) => fullPath));
        this.fetched = new Map([...this.fetched].filter(([path]) => paths.has(path)));
        this.listed = files.map((file) => workingCopyItem({ file, content: null, error: null }));
        this.loads.add(
            files.flatMap((file) => {
                const isExpanded = expanded.has(file.fullPath);
                const signature = signatureOf(file, isExpanded);
                if (this.fetched.get(file.fullPath)?.signature === signature) return [];
                const load = async () => {
                    const result = await fetchWorkingCopyFile(this.sessionId, file, isExpanded);
                    return { signature, item: workingCopyItem(result) };
                };
                return [[file.fullPath, load] as const];
            }),
        );
        // The first list takes long to draw. The requests leave before it, so the computer works meanwhile.
        if (this.fetched.size === 0) this.publishWithin(GATHER_MS.awaited);
        else this.publish();
    }

    /** These are fetched before the others. */
    readonly setInSight = (paths: readonly string[]): void => {
        this.inSight = paths;
        this.loads.prefer(paths);
    };

    /** Somebody has opened the file, and waits for it. */
    readonly hurry = (path: string): void => {
        this.opened.add(path);
        if (this.fetched.has(path)) this.publishWithin(0);
        else this.loads.hurry(path);
    };

    stop(): void {
        this.loads.cancel();
        clearTimeout(this.due?.timer);
        this.due = undefined;
    }

    /** A closed file shows only its counts, which git's list has mostly told already. */
    private isAwaited({ path, additions, deletions }: DiffListItem): boolean {
        if (this.fetched.size === 0 || this.opened.has(path)) return true;
        if (!this.inSight.includes(path)) return false;
        const listed = this.listed.find((item) => item.path === path);
        return this.fetched.has(path) || listed?.additions !== additions || listed.deletions !== deletions;
    }

    private publishWithin(ms: number): void {
        const at = Date.now() + ms;
        if (this.due && this.due.at <= at) return;
        clearTimeout(this.due?.timer);
        this.due = { at, timer: setTimeout(() => this.publish(), ms) };
    }

    private publish(): void {
        this.due = undefined;
        const { fetched, listed } = this;
        this.onItems(
            listed.map((item) => fetched.get(item.path)?.item ?? item),
            fetched.size > 0,
        );
    }
}
