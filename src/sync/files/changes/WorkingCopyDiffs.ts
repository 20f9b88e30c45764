import type { GitFileStatus } from '../../records';
import type { DiffListItem } from './diffListItem';
import { FileLoads } from './FileLoads';
import { fetchWorkingCopyFile } from './fetchWorkingCopyFile';
import { workingCopyItem } from './workingCopyItems';

const FILES_AT_A_TIME = 4;
/** Every new list costs its view a walk over all files, so what arrives out of sight is gathered for longer. */
const GATHER_MS = { inSight: 16, outOfSight: 500 };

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
    private due: { at: number; timer: ReturnType<typeof setTimeout> } | undefined;
    private readonly loads = new FileLoads<Fetched>(FILES_AT_A_TIME, (path, result) => {
        const isAwaited = this.fetched.size === 0 || this.inSight.includes(path);
        this.fetched.set(path, result);
        this.publishWithin(isAwaited ? GATHER_MS.inSight : GATHER_MS.outOfSight);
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
        if (this.fetched.size === 0) this.publishWithin(GATHER_MS.inSight);
        else this.publish();
    }

    /** These are fetched before the others. */
    readonly setInSight = (paths: readonly string[]): void => {
        this.inSight = paths;
        this.loads.prefer(paths);
    };

    stop(): void {
        this.loads.cancel();
        clearTimeout(this.due?.timer);
        this.due = undefined;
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
