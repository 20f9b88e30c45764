export type SpawnPlan =
    | { kind: 'ok' }
    | { kind: 'slow'; seconds: number }
    /**
     * Only for Kez. The app asks again after "pending", and Kez knows by the request's id that this is the same start.
     * Any other agent would be started twice.
     */
    | { kind: 'pending'; times: number }
    | { kind: 'error'; message: string }
    /** Asks whether the folder may be created, even if it exists. */
    | { kind: 'folder' };

export type ResumePlan = 'same' | 'new' | 'error';

/** How the next starts and resumes go, and the results of earlier starts. */
export class LaunchPlans {
    /** Every start waits until this promise has resolved. */
    held: Promise<void> = Promise.resolve();

    /** Lets starts wait until the returned function is called. */
    hold(): () => void {
        let release = () => {};
        this.held = new Promise((resolve) => {
            release = resolve;
        });
        return release;
    }

    spawn: SpawnPlan = { kind: 'ok' };
    resume: ResumePlan = 'same';

    private readonly starts = new Map<string, Promise<string>>();

    /**
     * Runs a start only once for each request id, and gives repeats the same result. A failed start can be repeated.
     */
    once(requestId: string | undefined, start: () => Promise<string>): Promise<string> {
        if (!requestId) return start();
        const known = this.starts.get(requestId);
        if (known) return known;
        const started = start();
        this.starts.set(requestId, started);
        started.catch(() => this.starts.delete(requestId));
        return started;
    }

    isStarted(requestId: string): boolean {
        return this.starts.has(requestId);
    }
}
