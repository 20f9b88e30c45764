interface Entry<Value> {
    data: Value;
    accessTime: number;
}

/**
 * Keeps a limited number of values by key. When there are too many, the one that was not used for the longest time is
 * dropped. Among entries of the same millisecond that is the key that was added first; writing a key again does not
 * change its place.
 */
export class BoundedCache<Value> {
    private readonly entries = new Map<string, Entry<Value>>();
    /** No entry is older than this, so a search may stop at one that is as old. */
    private oldestTime = 0;

    constructor(private readonly limit: number) {}

    get size(): number {
        return this.entries.size;
    }

    get(key: string): Value | undefined {
        const entry = this.entries.get(key);
        if (!entry) return undefined;
        entry.accessTime = this.now();
        return entry.data;
    }

    set(key: string, data: Value): void {
        this.entries.set(key, { data, accessTime: this.now() });
        if (this.entries.size > this.limit) this.evictOldest();
    }

    delete(key: string): void {
        this.entries.delete(key);
    }

    clear(): void {
        this.entries.clear();
    }

    /** The present time. If the phone's clock was set back, `oldestTime` follows it. */
    private now(): number {
        const now = Date.now();
        this.oldestTime = Math.min(this.oldestTime, now);
        return now;
    }

    /** A page of messages is written within a millisecond or two, so most searches end at the first entries. */
    private evictOldest(): void {
        let oldestKey = '';
        let oldestTime = Number.POSITIVE_INFINITY;
        for (const [key, { accessTime }] of this.entries) {
            if (accessTime >= oldestTime) continue;
            oldestKey = key;
            oldestTime = accessTime;
            if (oldestTime === this.oldestTime) break;
        }
        this.entries.delete(oldestKey);
        this.oldestTime = oldestTime;
    }
}
