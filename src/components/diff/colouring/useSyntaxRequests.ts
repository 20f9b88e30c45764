import { useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { diffSyntax } from '@/diff/colouring/diffSyntax';
import { cachedOutcomes } from '@/diff/colouring/gatherOutcomes';
import type { SyntaxPlanEntry, SyntaxPriority } from '@/diff/colouring/job';
import type { SyntaxOutcomes } from '@/diff/colouring/plan';
import { SyntaxReveal } from '@/diff/colouring/SyntaxReveal';

/**
 * The outcomes of a plan, and whether its view should stay hidden until they come. An equal plan must be the same
 * object.
 */
export function useSyntaxRequests(
    plan: readonly SyntaxPlanEntry[],
    priority: SyntaxPriority,
    service = diffSyntax,
): { outcomes: SyntaxOutcomes; pending: boolean } {
    // `reveal.isRevealed` changes without a new drawing, which the React compiler would miss.
    'use no memo';
    const reveal = useRef(new SyntaxReveal()).current;
    const [settled, setSettled] = useState<{ plan: typeof plan; outcomes: SyntaxOutcomes }>();
    const cached = useMemo(() => cachedOutcomes(plan, service), [plan, service]);
    const arrived = settled?.plan === plan ? settled.outcomes : undefined;
    const pending = !reveal.isRevealed && !arrived && plan.some(({ key }) => !cached.has(key));

    useEffect(() => reveal.setPriority(priority), [reveal, priority]);
    useEffect(
        () => reveal.request(plan, cached, service, (outcomes) => setSettled({ plan, outcomes })),
        [reveal, plan, cached, service],
    );
    useLayoutEffect(() => {
        if (!pending && priority !== 0) reveal.isRevealed = true;
    });
    return { outcomes: arrived ?? cached, pending };
}
