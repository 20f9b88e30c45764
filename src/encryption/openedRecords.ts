import { type Fields, fieldsOf } from '@/utils/values/fields';
import { keepIfEqual } from '@/utils/values/keepIfEqual';
import { LatestVersions } from './latestVersions';

/**
 * The latest versions of one record just as they were opened. Whoever changes a record writes this one back: what was
 * read of it lacks all that only newer computers and phones know.
 */
export class OpenedRecords {
    private readonly records = new LatestVersions<Fields>();

    /** `read` is what this app read of the record. Parts that say the same are held only once. */
    keep(version: number, opened: unknown, read: Fields): void {
        const record = { ...fieldsOf(opened) };
        for (const [key, value] of Object.entries(record)) record[key] = keepIfEqual(read[key], value);
        this.records.keep(version, record);
    }

    get(version: number): Readonly<Fields> | undefined {
        return this.records.get(version);
    }

    get newest(): number {
        return this.records.newest;
    }
}
