import { LruCache } from '@/utils/values/lruCache';
import {
    countRuns,
    SYNTAX_REVEAL_MS,
    type SyntaxInput,
    type SyntaxOutcome,
    type SyntaxPriority,
    type SyntaxResult,
    syntaxKey,
    withinSyntaxLimits,
} from './job';
import { type SyntaxWorker, SyntaxWorkerUnavailableError } from './syntaxWorker';

const WARM_UP: SyntaxInput = { language: 'typescript', lines: [{ text: 'const a = f(1);', type: 'ctx' }] };
const CACHE_ENTRIES = 512;
/** A long diff has a job for each hunk. More results than this would push each other out of the cache. */
const MOST_JOBS = CACHE_ENTRIES;
/** Roughly in bytes: the colours of some 14,000 lines. */
const CACHE_WEIGHT = 8 * 1024 * 1024;

export interface SyntaxHandle {
    /** Never fails, and settles after `SYNTAX_REVEAL_MS` at the latest. */
    promise: Promise<SyntaxOutcome>;
    cancel(): void;
    setPriority(priority: SyntaxPriority): void;
}

interface Consumer {
    priority: SyntaxPriority;
    resolve(outcome: SyntaxOutcome): void;
    created: number;
    timer: ReturnType<typeof setTimeout>;
}

interface Job {
    key: string;
    input: SyntaxInput;
    created: number;
    started?: number;
    consumers: Set<Consumer>;
}

const settled = (outcome: SyntaxOutcome): SyntaxHandle => ({
    promise: Promise.resolve(outcome),
    cancel() {},
    setPriority() {},
});

const ms = (time: number) => `${time.toFixed(1)}ms`;

/** One queue for all colouring: a job at a time, the most urgent first, equal inputs once. */
export class SyntaxService {
    private readonly cache = new LruCache<SyntaxOutcome>(CACHE_ENTRIES, CACHE_WEIGHT);
    /** In the order of their first requests. The running job is among them. */
    private readonly jobs = new Map<string, Job>();
    private readonly counters = { hits: 0, completed: 0, timeouts: 0, cancelled: 0, errors: 0, computeMs: 0 };
    private active: Job | undefined;
    private unavailable = false;
    private drainTimer: ReturnType<typeof setTimeout> | undefined;

    constructor(
        private readonly worker: SyntaxWorker,
        private readonly log = (message: string) => console.log(`[perf] diff syntax ${message}`),
        private readonly now = () => performance.now(),
    ) {}

    request(input: SyntaxInput, priority: SyntaxPriority = 1, key = syntaxKey(input)): SyntaxHandle {
        const cached = this.cache.get(key);
        if (cached) {
            this.counters.hits++;
            return settled(cached);
        }
        if (this.unavailable) return settled({ status: 'error' });
        if (!withinSyntaxLimits(input)) return settled(this.remember(key, { status: 'limited' }));
        if (!this.jobs.has(key) && this.jobs.size >= MOST_JOBS) return settled({ status: 'cancelled' });

        const job = this.jobs.get(key) ?? { key, input, created: this.now(), consumers: new Set() };
        this.jobs.set(key, job);
        const timer = setTimeout(() => this.release(job, consumer, 'timeout'), SYNTAX_REVEAL_MS);
        const consumer: Consumer = { priority, resolve() {}, created: this.now(), timer };
        job.consumers.add(consumer);
        this.schedulePick();
        return {
            promise: new Promise((resolve) => {
                consumer.resolve = resolve;
            }),
            cancel: () => this.release(job, consumer, 'cancelled'),
            setPriority: (next) => {
                consumer.priority = next;
            },
        };
    }

    /** Starts the background runtime before the first real job needs it. */
    warmUp(): void {
        if (this.counters.completed === 0) this.request(WARM_UP);
    }

    peek(key: string): SyntaxOutcome | undefined {
        return this.cache.get(key);
    }

    /** For callers that look into the cache with `peek`: counts the outcomes that they found there. */
    recordCacheUse(count: number): void {
        if (count > 0) this.counters.hits += count;
    }

    clearCache(): void {
        this.cache.clear();
    }

    getStats() {
        const running = this.active !== undefined;
        return { ...this.counters, queued: this.jobs.size - Number(running), running };
    }

    private remember(key: string, outcome: SyntaxOutcome): SyntaxOutcome {
        this.cache.set(key, outcome, 2 * key.length + 48 * countRuns(outcome.result?.runs ?? []));
        return outcome;
    }

    private answer(job: Job, consumer: Consumer, outcome: SyntaxOutcome): void {
        job.consumers.delete(consumer);
        clearTimeout(consumer.timer);
        consumer.resolve(outcome);
    }

    /**
     * Ends the wait of one caller. A running job goes on without callers, so that the next one finds its colours in the
     * cache.
     */
    private release(job: Job, consumer: Consumer, status: 'timeout' | 'cancelled'): void {
        if (!job.consumers.has(consumer)) return;
        this.answer(job, consumer, { status });
        this.counters[status === 'timeout' ? 'timeouts' : 'cancelled']++;
        if (status === 'timeout') {
            this.log(`status=timeout wait=${ms(this.now() - consumer.created)} started=${job.started !== undefined}`);
        }
        if (job.consumers.size === 0 && job !== this.active) this.jobs.delete(job.key);
    }

    /** Picks on a timer, so that all requests of one drawing pass are there when the most urgent job is chosen. */
    private schedulePick(): void {
        if (this.active || this.drainTimer !== undefined) return;
        this.drainTimer = setTimeout(() => {
            this.drainTimer = undefined;
            const job = this.mostUrgent();
            if (job) void this.run(job);
        }, 0);
    }

    private mostUrgent(): Job | undefined {
        let chosen: Job | undefined;
        let highest = -1;
        for (const job of this.jobs.values()) {
            for (const { priority } of job.consumers) {
                if (priority > highest) [chosen, highest] = [job, priority];
            }
        }
        return chosen;
    }

    private async run(job: Job): Promise<void> {
        job.started = this.now();
        this.active = job;
        try {
            const result = await this.handOver(job.input);
            this.counters.completed++;
            this.counters.computeMs += result.computeMs;
            this.settle(job, { status: result.status, result });
        } catch (error) {
            this.counters.errors++;
            if (error instanceof SyntaxWorkerUnavailableError) this.giveUp();
            else this.settle(job, { status: 'error' });
        }
        this.active = undefined;
        this.schedulePick();
    }

    private handOver(input: SyntaxInput): Promise<SyntaxResult> {
        try {
            return this.worker.run(input);
        } catch {
            throw new SyntaxWorkerUnavailableError('Diff syntax worker unavailable');
        }
    }

    private settle(job: Job, outcome: SyntaxOutcome): void {
        this.jobs.delete(job.key);
        this.remember(job.key, outcome);
        const now = this.now();
        const status = `${job.consumers.size === 0 ? 'late-' : ''}${outcome.status}`;
        const times = `queue=${ms((job.started ?? now) - job.created)} compute=${ms(outcome.result?.computeMs ?? 0)}`;
        this.log(`status=${status} ${times} total=${ms(now - job.created)} lines=${job.input.lines.length}`);
        for (const consumer of job.consumers) {
            // The caller's timer is due, but the busy thread has not run it yet.
            if (now - consumer.created >= SYNTAX_REVEAL_MS) this.release(job, consumer, 'timeout');
            else this.answer(job, consumer, outcome);
        }
    }

    /** Code stays plain for the rest of the process. */
    private giveUp(): void {
        this.unavailable = true;
        for (const job of this.jobs.values()) {
            for (const consumer of job.consumers) this.answer(job, consumer, { status: 'error' });
        }
        this.jobs.clear();
        this.log('status=unavailable');
    }
}
