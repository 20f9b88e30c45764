import { type Fields, fieldsOf } from '@/utils/values/fields';
import { keepIfEqual } from '@/utils/values/keepIfEqual';
import { LatestVersions } from './latestVersions';

/**
 * The latest versions of one record exactly as they were decrypted. Whoever changes a record has to write this form
 * back, because the parsed one lacks everything that only newer computers and phones know.
 */
export class OpenedRecords {
    private readonly records = new LatestVersions<Fields>();

    /** `read` is the parsed form of the record. Parts that are equal in both are held in memory only once. */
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
