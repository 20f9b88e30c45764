interface BackgroundJob {
    name: string;
    /** The global under which the runtime keeps the job. */
    slot: string;
    /**
     * The body of a function that returns the job: a function from a text to a text. The program cannot import
     * anything.
     */
    program: string;
}

/** Called on the main thread, once for each posted text, with the job's answer, or with null and the reason. */
export type BackgroundAnswer = (id: number, text: string | null, reason?: string) => void;

export interface BackgroundRuntime {
    /** Throws when the runtime takes no more work. */
    post(id: number, text: string): void;
}

/** Starts a thread that runs one job on each text that is posted to it, for the life of the process. */
export type CreateBackgroundRuntime = (job: BackgroundJob, onAnswer: BackgroundAnswer) => BackgroundRuntime;
