/** What every diff is turned into before it is drawn. Lengths and offsets count UTF-16 code units. */
import type { DiffBudget, DiffFileKind, DiffHunkLine } from './hunks/hunk';
import type { SyntaxKind } from './syntax/highlightLines';

export interface DiffOptions {
    /** Unchanged lines kept around each change between two texts. */
    contextLines?: number | null;
    ignoreWhitespace?: boolean | null;
    /**
     * When comparing two texts exceeds this budget, the document has an `error`. Without a budget it has a coarse diff.
     */
    diffBudget?: DiffBudget | null;
    /** Colours the code while building, on the calling thread. Views use the syntax service instead. */
    syntax?: boolean | null;
    /** Marks the changed words of paired lines. */
    intraline?: boolean | null;
    tabWidth?: number | null;
    /** A file with more lines in its hunks gets neither marked words nor colours from the build. */
    maxHighlightLines?: number | null;
}

export type DiffSource =
    | { kind: 'patch'; patch: string }
    | ({ kind: 'contents'; path: string; oldText: string; newText: string } & Pick<
          DiffOptions,
          'contextLines' | 'ignoreWhitespace' | 'diffBudget'
      >);

/** A piece of a line: its text, its colour class, and whether it is an added (1) or a removed (2) word. */
export interface DiffSpan {
    t: string;
    k: SyntaxKind;
    e: 0 | 1 | 2;
}

export interface DiffHunkRow {
    kind: 'hunk';
    key: string;
    text: string;
    section: string;
    /** How many unchanged lines are left out above this hunk, if any. */
    hidden?: number;
}

/** The text has its tabs expanded, and is the same as its spans joined. */
export interface DiffLineRow extends DiffHunkLine {
    kind: 'line';
    key: string;
    spans: DiffSpan[];
}

export type DiffMessageRow = { kind: 'message'; key: string } & (
    | { code: 'binary' | 'empty' }
    /** Stands for lines that are the same but for their endings. */
    | { code: 'endings' }
    /** What git says about the file, such as its new mode. */
    | { code: 'notice'; text: string }
);

export type DiffRow = DiffHunkRow | DiffLineRow | DiffMessageRow;

export interface DiffFile {
    path: string;
    /** Only when it differs from `path`. */
    oldPath?: string;
    kind: DiffFileKind;
    language: string | null;
    additions: number;
    deletions: number;
    rows: DiffRow[];
    /** The length of the longest line. */
    maxColumns: number;
    maxLineNo: number;
}

/** Shared by the cache and all views, so it is never changed: colours come as copies of rows. */
export interface DiffDocument {
    files: DiffFile[];
    additions: number;
    deletions: number;
    buildMs: number;
    /** Only when a comparison went beyond its budget. */
    error?: string;
}

export const EMPTY_DIFF_DOCUMENT: DiffDocument = { files: [], additions: 0, deletions: 0, buildMs: 0 };
