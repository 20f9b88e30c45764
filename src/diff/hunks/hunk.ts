export type DiffLineType = 'add' | 'del' | 'ctx';

/** One numbered line, without its line break. Numbers count from 1; a line has none on a side where it is missing. */
export interface DiffHunkLine {
    type: DiffLineType;
    text: string;
    oldNo?: number;
    newNo?: number;
}

export interface DiffHunk {
    oldStart: number;
    oldLines: number;
    newStart: number;
    newLines: number;
    /** What a patch writes behind the hunk's header, such as the function around it. */
    section: string;
    lines: DiffHunkLine[];
}

export type DiffFileKind = 'modified' | 'added' | 'deleted' | 'renamed' | 'binary';

export interface RawDiffFile {
    path: string;
    oldPath?: string;
    kind: DiffFileKind;
    hunks: DiffHunk[];
    /** What git's header says of a move or of the file's mode, line by line. */
    notices?: string[];
}

/** How long a comparison may take, and how many lines it may find added and removed. */
export interface DiffBudget {
    timeoutMs: number;
    maxEditLength: number;
}

export class DiffBudgetExceededError extends Error {
    override readonly name = 'DiffBudgetExceededError';

    constructor() {
        super('Diff budget exceeded');
    }
}
