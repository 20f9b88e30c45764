import type { SyntaxOutcome, SyntaxPlanEntry, SyntaxPriority } from './job';
import type { SyntaxOutcomes } from './plan';
import type { SyntaxHandle, SyntaxService } from './SyntaxService';

export type Gathering = Omit<SyntaxHandle, 'promise'>;

/** What the cache already knows of a plan. */
export function cachedOutcomes(plan: readonly SyntaxPlanEntry[], service: SyntaxService): SyntaxOutcomes {
    const outcomes = new Map<string, SyntaxOutcome>();
    for (const { key } of plan) {
        const outcome = service.peek(key);
        if (outcome) outcomes.set(key, outcome);
    }
    return outcomes;
}

/**
 * Requests the jobs and calls `onDone` once, with the outcomes so far: when all jobs have ended, or after `waitMs`. The
 * jobs go on after that. Cancelling ends them without a call of `onDone`.
 */
export function gatherOutcomes(
    jobs: readonly SyntaxPlanEntry[],
    { service, priority, waitMs }: { service: SyntaxService; priority: SyntaxPriority; waitMs: number },
    onDone: (outcomes: SyntaxOutcomes) => void,
): Gathering {
    const outcomes = new Map<string, SyntaxOutcome>();
    let isOver = false;
    const end = () => {
        isOver = true;
        clearTimeout(timer);
    };
    const finish = () => {
        if (isOver) return;
        end();
        onDone(new Map(outcomes));
    };
    const timer = setTimeout(finish, Math.max(0, waitMs));
    const handles = jobs.map(({ input, key }) => service.request(input, priority, key));
    const arrivals = handles.map(async ({ promise }, index) => outcomes.set(jobs[index]!.key, await promise));
    void Promise.all(arrivals).then(finish);
    return {
        cancel: () => {
            end();
            for (const handle of handles) handle.cancel();
        },
        setPriority: (next) => {
            for (const handle of handles) handle.setPriority(next);
        },
    };
}
