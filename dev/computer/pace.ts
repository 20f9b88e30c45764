import { setImmediate, setTimeout } from 'node:timers/promises';

export interface PaceOptions {
    /** Factor on every scripted wait: 1 is the speed of a real agent, 0 does not wait at all. */
    tempo?: number;
    /** Equal seeds give equal turns: texts, waits, tools and their ids. */
    seed?: number;
}

/** How far the computer's clock is off the relay's: ahead with an odd seed, otherwise behind. */
const CLOCK_OFF_MS = 4_000;

/** The clock, the pauses and the random choices of a simulated computer. */
export class Pace {
    tempo: number;
    private state: number;
    private readonly clockAheadMs: number;

    constructor({ tempo = 1, seed }: PaceOptions = {}) {
        this.tempo = tempo;
        this.clockAheadMs = seed !== undefined && seed % 2 === 1 ? CLOCK_OFF_MS : -CLOCK_OFF_MS;
        this.state = (seed ?? Date.now()) >>> 0;
    }

    /** The time by the computer's own clock. */
    now(): number {
        return Date.now() + this.clockAheadMs;
    }

    /** From 0 up to, but not including, 1 (mulberry32). */
    random(): number {
        this.state = (this.state + 0x6d2b79f5) >>> 0;
        let mixed = this.state;
        mixed = Math.imul(mixed ^ (mixed >>> 15), mixed | 1);
        mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61);
        return ((mixed ^ (mixed >>> 14)) >>> 0) / 4294967296;
    }

    pick<Item>(items: readonly [Item, ...Item[]]): Item {
        return items[Math.floor(this.random() * items.length)] ?? items[0];
    }

    /** An id that is also valid for a sub-agent: a letter, then 23 letters and digits. */
    id(): string {
        let id = String.fromCharCode(97 + Math.floor(this.random() * 26));
        while (id.length < 24) id += Math.floor(this.random() * 36).toString(36);
        return id;
    }

    uuid(): string {
        const digits = (count: number) =>
            Array.from({ length: count }, () => Math.floor(this.random() * 16).toString(16)).join('');
        return `${digits(8)}-${digits(4)}-4${digits(3)}-a${digits(3)}-${digits(12)}`;
    }

    /** Rejects as soon as the signal is aborted. */
    async wait(ms: number, signal?: AbortSignal): Promise<void> {
        const scaled = ms * this.tempo;
        if (scaled > 0) await setTimeout(scaled, undefined, { signal });
        else await setImmediate(undefined, { signal });
    }
}
