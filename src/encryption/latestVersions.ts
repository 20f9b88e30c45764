/**
 * A write is based on a certain version of its record. That is mostly the latest, but others may have written newer
 * ones meanwhile.
 */
const VERSIONS_HELD = 4;

/**
 * Keeps the latest versions of one record, and only a few, because a long session's state contains every decision that
 * was ever made in it.
 */
export class LatestVersions<Value> {
    private readonly values = new Map<number, Value>();

    keep(version: number, value: Value): void {
        this.values.set(version, value);
        for (const held of this.values.keys()) {
            if (this.values.size <= VERSIONS_HELD) break;
            this.values.delete(held);
        }
    }

    get(version: number): Value | undefined {
        return this.values.get(version);
    }

    /** Zero if there is none yet. */
    get newest(): number {
        return Math.max(0, ...this.values.keys());
    }
}
