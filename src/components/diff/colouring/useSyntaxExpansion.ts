/*
 * Delays the unfolding of a file until its missing colours have been gathered. Outcomes the
 * service already holds are not asked for again, and `SYNTAX_REVEAL_MS` is passed on as the limit
 * of the wait.
 */
import { useEffect, useRef, useState } from 'react';
import { diffSyntax } from '@/diff/colouring/diffSyntax';
import { type Gathering, gatherOutcomes } from '@/diff/colouring/gatherOutcomes';
import { SYNTAX_REVEAL_MS } from '@/diff/colouring/job';
import { planSyntax } from '@/diff/colouring/plan';
import type { DiffFile } from '@/diff/model';

/** Colours the whole file before it unfolds, because a view that already shows takes no more colours. */
export function useSyntaxExpansion(file: DiffFile, isActive: boolean, onExpand: () => void, service = diffSyntax) {
    const [preparing, setPreparing] = useState<DiffFile>();
    const gathering = useRef<Gathering>(undefined);

    // biome-ignore lint/correctness/useExhaustiveDependencies: another file ends the preparation of this one
    useEffect(
        () => () => {
            // Runs on unmounting too, so a gathering does not outlive the view or unfold a
            // different file.
            gathering.current?.cancel();
            gathering.current = undefined;
            setPreparing(undefined);
        },
        [file],
    );

    const expand = () => {
        // The ref changes at once, while `busy` waits for the next drawing, so a quick second
        // press ends here.
        if (gathering.current) return;
        const missing = isActive ? planSyntax(file, file.rows).filter(({ key }) => !service.peek(key)) : [];
        if (missing.length === 0) return onExpand();
        setPreparing(file);
        gathering.current = gatherOutcomes(missing, { service, priority: 2, waitMs: SYNTAX_REVEAL_MS }, () => {
            gathering.current = undefined;
            setPreparing(undefined);
            onExpand();
        });
    };
    // Compared with the current file, so a new one is not busy even before the cleanup has run.
    return { expand, busy: preparing === file };
}
