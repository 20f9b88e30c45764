export type SpawnPlan =
    | { kind: 'ok' }
    | { kind: 'slow'; seconds: number }
    /** Only Kez may answer "pending": the repeat of any other start has no request id and would start a second one. */
    | { kind: 'pending'; times: number }
    | { kind: 'error'; message: string }
    /** Asks for leave to create the folder, whether it exists or not. */
    | { kind: 'folder' };

export type ResumePlan = 'same' | 'new' | 'error';

/** How the next starts and resumes go, and what the earlier ones came to. */
export class LaunchPlans {
    /** Every start waits for it. */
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

    /** Equal request ids mean one start, also while the first is still under way. A start that failed may be tried again. */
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
