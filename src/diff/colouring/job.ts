import type { DiffLineType } from '../hunks/hunk';
import type { DiffLineRow } from '../model';
import type { SyntaxRun } from '../syntax/highlightLines';

/** The longest that anybody waits for colours. */
export const SYNTAX_REVEAL_MS = 1000;
export const MAX_SYNTAX_LINES = 2000;
export const MAX_SYNTAX_LINE = 2000;
/** Each line counts with its line break. */
export const MAX_SYNTAX_CHARACTERS = 128_000;
/** Each run is a view on the screen: a job with more stays plain. */
export const MAX_SYNTAX_RUNS = 20_000;

/**
 * 2 for code on the screen, 1 for code off the screen, 0 for a view that must not colour, such as one drawn only to be
 * measured.
 */
export type SyntaxPriority = 0 | 1 | 2;

export interface SyntaxInput {
    language: string;
    lines: { text: string; type: DiffLineType }[];
}

export interface SyntaxPlanEntry {
    key: string;
    input: SyntaxInput;
    /** The rows whose texts are the input, when it comes from a diff. */
    rows?: DiffLineRow[];
}

/** What the worker answers: a list of runs for each line. The lists are empty unless the status is "highlighted". */
export interface SyntaxResult {
    status: 'highlighted' | 'unsupported' | 'limited';
    runs: SyntaxRun[][];
    computeMs: number;
}

/** How a job ended for one caller. */
export interface SyntaxOutcome {
    status: SyntaxResult['status'] | 'error' | 'cancelled' | 'timeout';
    result?: SyntaxResult;
}

/** Equal inputs have equal keys, in whatever order their fields were written. */
export function syntaxKey({ language, lines }: SyntaxInput): string {
    return JSON.stringify([1, language, lines.map(({ text, type }) => ({ text, type }))]);
}

export function withinSyntaxLimits({ lines }: SyntaxInput): boolean {
    return (
        lines.length <= MAX_SYNTAX_LINES &&
        lines.every(({ text }) => text.length <= MAX_SYNTAX_LINE) &&
        lines.reduce((sum, { text }) => sum + text.length + 1, 0) <= MAX_SYNTAX_CHARACTERS
    );
}

export const countRuns = (runs: SyntaxRun[][]): number => runs.reduce((sum, line) => sum + line.length, 0);
