import { type Gathering, gatherOutcomes } from './gatherOutcomes';
import { SYNTAX_REVEAL_MS, type SyntaxPlanEntry, type SyntaxPriority } from './job';
import type { SyntaxOutcomes } from './plan';
import type { SyntaxService } from './SyntaxService';

/**
 * The wait of one view for its colours. It is hidden only at its first appearance, and for `SYNTAX_REVEAL_MS` in all,
 * however often its plan changes. Colours that come later only fill the cache: code never changes under the eye.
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

    /** Asks for what `cached` lacks; `onSettled` ends a wait with all there is. The returned function cancels. */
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
