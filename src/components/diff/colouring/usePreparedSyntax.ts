/*
 * Joins the steps between plain rows and coloured ones: a plan is made from the shown rows, its
 * outcomes are requested, and those that are known are applied to the rows. Each step is memoized
 * on the result of the one before.
 */
import { useMemo } from 'react';
import { diffSyntax } from '@/diff/colouring/diffSyntax';
import type { SyntaxPlanEntry, SyntaxPriority } from '@/diff/colouring/job';
import { applySyntax, planSyntax, type SyntaxOutcomes } from '@/diff/colouring/plan';
import type { DiffFile, DiffRow } from '@/diff/model';
import { useSyntaxRequests } from './useSyntaxRequests';

const WORTH_TELLING_MS = 2;

/**
 * The shown rows of a file with all colours that are known, and whether the rows should stay hidden until the others
 * come.
 */
export function usePreparedSyntax(
    file: DiffFile,
    shownRows: readonly DiffRow[],
    priority: SyntaxPriority,
    service = diffSyntax,
): { rows: readonly DiffRow[]; pending: boolean } {
    const isActive = priority !== 0;
    // Depends on `isActive`, not on `priority`, so a change between two non-zero priorities keeps
    // the same plan object, by which `useSyntaxRequests` recognizes its settled outcomes.
    const plan = useMemo(() => (isActive ? planSyntax(file, shownRows) : []), [isActive, file, shownRows]);
    const { outcomes, pending } = useSyntaxRequests(plan, priority, service);
    const rows = useMemo(() => colour(shownRows, plan, outcomes), [shownRows, plan, outcomes]);
    return { rows, pending };
}

function colour(rows: readonly DiffRow[], plan: SyntaxPlanEntry[], outcomes: SyntaxOutcomes): readonly DiffRow[] {
    // Returns the same array, so the rows keep their identity until there is something to apply.
    if (outcomes.size === 0) return rows;
    const since = performance.now();
    const coloured = applySyntax(rows, plan, outcomes);
    const took = performance.now() - since;
    if (took > WORTH_TELLING_MS) console.log(`[perf] diff syntax apply=${took.toFixed(1)}ms rows=${rows.length}`);
    return coloured;
}
