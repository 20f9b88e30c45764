import { startTransition, useEffect, useMemo, useState } from 'react';
import { diffSyntax } from '@/diff/colouring/diffSyntax';
import type { SyntaxOutcome, SyntaxPlanEntry } from '@/diff/colouring/job';
import type { SyntaxHandle } from '@/diff/colouring/SyntaxService';
import type { SyntaxRun } from '@/diff/syntax/highlightLines';

/**
 * Unlike a diff, a file is shown before its colours are ready. Late colours are still welcome, so a request that was
 * too slow is repeated.
 */
const MOST_ATTEMPTS = 10;

/** The coloured runs of each line of a section, or undefined until they are ready. */
export function useSectionColours(plan: SyntaxPlanEntry | null): SyntaxRun[][] | undefined {
    const cached = useMemo(() => (plan ? diffSyntax.peek(plan.key) : undefined), [plan]);
    const [answer, setAnswer] = useState<{ plan: SyntaxPlanEntry; outcome: SyntaxOutcome }>();
    useEffect(() => {
        if (!plan || cached) return;
        let handle: SyntaxHandle;
        const ask = (attempt: number) => {
            handle = diffSyntax.request(plan.input, 2, plan.key);
            void handle.promise.then((outcome) => {
                if (outcome.status === 'highlighted') startTransition(() => setAnswer({ plan, outcome }));
                else if (outcome.status === 'timeout' && attempt < MOST_ATTEMPTS) ask(attempt + 1);
            });
        };
        ask(1);
        return () => handle.cancel();
    }, [plan, cached]);
    const outcome = answer?.plan === plan ? answer.outcome : cached;
    return outcome?.status === 'highlighted' ? outcome.result?.runs : undefined;
}
