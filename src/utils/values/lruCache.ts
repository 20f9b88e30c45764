/** Keeps what was used last, up to a number of entries and a sum of their weights. */
export class LruCache<Value> {
    /** A map keeps the order of insertion: the least recently used comes first. */
    private readonly entries = new Map<string, { value: Value; weight: number }>();
    private weight = 0;

    constructor(
        private readonly limit: number,
        private readonly maxWeight = Number.POSITIVE_INFINITY,
    ) {}

    get(key: string): Value | undefined {
        const entry = this.entries.get(key);
        if (!entry) return undefined;
        this.entries.delete(key);
        this.entries.set(key, entry);
        return entry.value;
    }

    set(key: string, value: Value, weight = 1): void {
        this.remove(key);
        if (weight > this.maxWeight) return;
        this.entries.set(key, { value, weight });
        this.weight += weight;
        for (const oldest of this.entries.keys()) {
            if (this.entries.size <= this.limit && this.weight <= this.maxWeight) break;
            this.remove(oldest);
        }
    }

    clear(): void {
        this.entries.clear();
        this.weight = 0;
    }

    private remove(key: string): void {
        this.weight -= this.entries.get(key)?.weight ?? 0;
        this.entries.delete(key);
    }
}
