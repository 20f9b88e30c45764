import type { DiffFileKind } from '@/diff/hunks/hunk';
import type { DiffSource } from '@/diff/model';

/** Lines of context that no file exceeds. */
export const FULL_FILE_CONTEXT = 100_000;

/** Addresses of a picture as it was and as it is. */
export interface ImageSides {
    before: string | null;
    after: string | null;
}

/** A changed file in the list of all diffs. Of `error`, `message`, `image` and `source` the first that it has shows. */
export interface DiffListItem {
    path: string;
    /** The path, when there is none. */
    key?: string;
    kind: DiffFileKind;
    additions: number;
    deletions: number;
    error?: string | null;
    message?: string;
    image?: ImageSides;
    source?: DiffSource | null;
    /** The person has asked for all of its lines. */
    isWhole?: boolean;
}
