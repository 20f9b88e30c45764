import { useEffect, useRef, useState } from 'react';
import { diffSyntax } from '@/diff/colouring/diffSyntax';
import { gatherOutcomes } from '@/diff/colouring/gatherOutcomes';
import { SYNTAX_REVEAL_MS } from '@/diff/colouring/job';
import { planSyntax } from '@/diff/colouring/plan';
import type { DiffDocument } from '@/diff/model';
import { useSyntaxPriority } from './DiffSyntaxCell';

/**
 * What is shown of a diff that is built anew under the eye: the document before, until the next one has its colours or
 * nobody would wait longer. Both count by identity.
 */
export function useSteadyDiff<Shown extends { document: DiffDocument }>(next: Shown, service = diffSyntax): Shown {
    const [shown, setShown] = useState(next);
    const waitingSince = useRef<number>(undefined);
    const isActive = useSyntaxPriority() > 0;
    useEffect(() => {
        if (next === shown) {
            waitingSince.current = undefined;
            return;
        }
        const plan = isActive ? next.document.files.flatMap((file) => planSyntax(file, file.rows)) : [];
        const missing = plan.filter(({ key }) => !service.peek(key));
        if (missing.length === 0) {
            setShown(next);
            return;
        }
        const now = performance.now();
        waitingSince.current ??= now;
        const waitMs = SYNTAX_REVEAL_MS - (now - waitingSince.current);
        return gatherOutcomes(missing, { service, priority: 2, waitMs }, () => setShown(next)).cancel;
    }, [next, shown, isActive, service]);
    return shown;
}
