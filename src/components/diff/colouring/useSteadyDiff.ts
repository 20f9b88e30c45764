import { useEffect, useRef, useState } from 'react';
import { diffSyntax } from '@/diff/colouring/diffSyntax';
import { gatherOutcomes } from '@/diff/colouring/gatherOutcomes';
import { SYNTAX_REVEAL_MS } from '@/diff/colouring/job';
import { planSyntax } from '@/diff/colouring/plan';
import type { DiffDocument } from '@/diff/model';
import { useSyntaxPriority } from './DiffSyntaxCell';

/**
 * For a diff that is built anew while somebody looks at it. Returns the previous document until the next one has its
 * colours, or until `SYNTAX_REVEAL_MS` are over. A new `next` object counts as a new document.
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
