/** Others write while one reads, and a write names the version that it is based on: mostly the latest. */
const VERSIONS_HELD = 4;

/** The latest versions of one record. A long session's state holds all that was ever decided, so each one counts. */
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
