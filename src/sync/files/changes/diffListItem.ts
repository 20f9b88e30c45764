import type { DiffFileKind } from '@/diff/hunks/hunk';
import type { DiffSource } from '@/diff/model';

/** More lines of context than any file has. */
export const FULL_FILE_CONTEXT = 100_000;

/** The data addresses of a picture before and after its change. */
export interface ImageSides {
    before: string | null;
    after: string | null;
}

/**
 * A changed file in the list of all diffs. If several of `error`, `message`, `image` and `source` are given, the first
 * of them is shown.
 */
export interface DiffListItem {
    path: string;
    /** By default the path. */
    key?: string;
    kind: DiffFileKind;
    additions: number;
    deletions: number;
    /** Where the file came from, if neither `message` nor `source` tells. */
    origin?: string;
    error?: string | null;
    message?: string;
    image?: ImageSides;
    source?: DiffSource | null;
    /** The person has asked to see all lines of the file. */
    isWhole?: boolean;
}
