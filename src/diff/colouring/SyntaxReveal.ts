import { type Gathering, gatherOutcomes } from './gatherOutcomes';
import { SYNTAX_REVEAL_MS, type SyntaxPlanEntry, type SyntaxPriority } from './job';
import type { SyntaxOutcomes } from './plan';
import type { SyntaxService } from './SyntaxService';

/**
 * Lets one view wait for the colours of its code. The view stays hidden only before it first shows, and for
 * `SYNTAX_REVEAL_MS` at most, however often its plan changes. Colours that come later only fill the cache: code never
 * changes its colours while somebody looks at it.
 */
export class SyntaxReveal {
    isRevealed = false;
    private priority: SyntaxPriority = 2;
    private waitingSince: number | undefined;
    private gathering: Gathering | undefined;

    setPriority(priority: SyntaxPriority): void {
        this.priority = priority;
        this.gathering?.setPriority(priority);
    }

    /**
     * Requests the colours that `cached` lacks. When the wait ends, `onSettled` gets all colours there are, unless the
     * view shows already. Returns the function that cancels.
     */
    request(
        plan: readonly SyntaxPlanEntry[],
        cached: SyntaxOutcomes,
        service: SyntaxService,
        onSettled: (outcomes: SyntaxOutcomes) => void,
    ): () => void {
        service.recordCacheUse(cached.size);
        const missing = plan.filter(({ key }) => !cached.has(key));
        if (missing.length === 0) {
            this.waitingSince = undefined;
            return () => {};
        }
        const now = performance.now();
        this.waitingSince ??= now;
        const waitMs = SYNTAX_REVEAL_MS - (now - this.waitingSince);
        this.gathering = gatherOutcomes(missing, { service, priority: this.priority, waitMs }, (arrived) => {
            this.waitingSince = undefined;
            if (!this.isRevealed) onSettled(new Map([...cached, ...arrived]));
        });
        return this.gathering.cancel;
    }
}
