/** Marks what changed within a replaced line. It is sparing: marks all over a line say less than none. */
import { diffWordsWithSpace } from 'diff';
import type { DiffHunkLine, DiffLineType } from '../hunks/hunk';

/** From `start` up to, but without, `end`. */
export type EmphasisRange = [start: number, end: number];

const LARGEST_BLOCK = 60;
const LEAST_SIMILARITY = 0.34;
const LONGEST_LINE = 1500;
const MOST_COVERAGE = 0.9;

/** The changed ranges of a hunk's lines, by their index. Lines after `deadline`, a time of the wall clock, get none. */
export function computeEmphasis(lines: readonly DiffHunkLine[], deadline?: number): Map<number, EmphasisRange[]> {
    const emphasis = new Map<number, EmphasisRange[]>();
    for (const [removed, added] of pairLines(lines)) {
        if (deadline !== undefined && Date.now() >= deadline) break;
        const [before, after] = [lines[removed]!.text, lines[added]!.text];
        if (before === after || similarity(before, after) < LEAST_SIMILARITY) continue;
        const { del, ins } = wordRanges(before, after, deadline);
        if (coverage(del, before) > MOST_COVERAGE && coverage(ins, after) > MOST_COVERAGE) continue;
        if (del.length > 0) emphasis.set(removed, del);
        if (ins.length > 0) emphasis.set(added, ins);
    }
    return emphasis;
}

/**
 * Pairs the lines of each block that first removes and then adds lines: the first removed with the first added line,
 * and so on.
 */
function pairLines(lines: readonly DiffHunkLine[]): [removed: number, added: number][] {
    const pairs: [number, number][] = [];
    const runLength = (start: number, type: DiffLineType) => {
        let end = start;
        while (lines[end]?.type === type) end++;
        return end - start;
    };
    for (let at = 0; at < lines.length; ) {
        const removed = runLength(at, 'del');
        const added = runLength(at + removed, 'add');
        const count = Math.max(removed, added) <= LARGEST_BLOCK ? Math.min(removed, added) : 0;
        for (let pair = 0; pair < count; pair++) pairs.push([at + pair, at + removed + pair]);
        at += Math.max(1, removed + added);
    }
    return pairs;
}

function coverage(ranges: EmphasisRange[], text: string): number {
    return text ? ranges.reduce((sum, [start, end]) => sum + end - start, 0) / text.length : 1;
}

/** How much of the longer line both share at their start and at their end, from 0 to 1. */
export function similarity(a: string, b: string): number {
    if (a === b) return 1;
    const shorter = Math.min(a.length, b.length);
    let prefix = 0;
    while (prefix < shorter && a[prefix] === b[prefix]) prefix++;
    let suffix = 0;
    while (prefix + suffix < shorter && a[a.length - 1 - suffix] === b[b.length - 1 - suffix]) suffix++;
    return (prefix + suffix) / Math.max(a.length, b.length);
}

/**
 * What was removed from `a` and added in `b`, word by word. Lines that are too long, or take too long, count as changed
 * as a whole.
 */
export function wordRanges(a: string, b: string, deadline = Number.POSITIVE_INFINITY) {
    const isShort = a.length <= LONGEST_LINE && b.length <= LONGEST_LINE;
    const parts = isShort ? diffWordsWithSpace(a, b, { timeout: deadline - Date.now() }) : undefined;
    const del: EmphasisRange[] = parts ? [] : [[0, a.length]];
    const ins: EmphasisRange[] = parts ? [] : [[0, b.length]];
    let oldAt = 0;
    let newAt = 0;
    for (const { added, removed, value } of parts ?? []) {
        if (removed) addRange(del, oldAt, value.length);
        if (added) addRange(ins, newAt, value.length);
        if (!added) oldAt += value.length;
        if (!removed) newAt += value.length;
    }
    return { del, ins };
}

function addRange(ranges: EmphasisRange[], start: number, length: number): void {
    const last = ranges.at(-1);
    if (last?.[1] === start) last[1] += length;
    else if (length > 0) ranges.push([start, start + length]);
}
