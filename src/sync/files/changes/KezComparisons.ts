import { errorMessage } from '@/utils/errors/errorMessage';
import type { JorviAgentGitState } from '@/wire/kezGit';
import { getJorviAgentGitState } from './kezGitCalls';

export interface KezComparison {
    /** The last comparison that has arrived. */
    state: JorviAgentGitState | null;
    /** Why no newer one has arrived. */
    error: string | null;
}

/**
 * Asks Kez how its workspace differs from the base. An answer counts even if the next question has left meanwhile:
 * beside a working agent that may happen to each of them, and then none would ever show.
 */
export class KezComparisons {
    private latest: KezComparison = { state: null, error: null };
    private asked = 0;
    private answered = 0;

    constructor(
        private readonly sessionId: string,
        private readonly onChange: (latest: KezComparison) => void,
    ) {}

    /** Returns a function to call when nobody waits for the answer any more. */
    ask(): () => void {
        const question = ++this.asked;
        let isAwaited = true;
        getJorviAgentGitState(this.sessionId).then(
            (state) => {
                if (question < this.answered) return;
                this.answered = question;
                this.change({ state, ...(isAwaited && { error: null }) });
            },
            (cause) => {
                const error = errorMessage(cause, '') || 'Could not load changes from Ombrix Agent.';
                if (isAwaited) this.change({ error });
            },
        );
        return () => {
            isAwaited = false;
        };
    }

    forgetError(): void {
        this.change({ error: null });
    }

    private change(changes: Partial<KezComparison>): void {
        this.latest = { ...this.latest, ...changes };
        this.onChange(this.latest);
    }
}
