import { deepEqual } from './deepEqual';

/**
 * Returns the next list with the earlier object for each entry that says the same as before, or the earlier list itself
 * if nothing changed. So only the views of what changed draw again.
 */
export function keepEntries<Entry>(
    previous: Entry[],
    next: Entry[],
    keyOf: (entry: Entry) => string,
    saysTheSame: (first: Entry, second: Entry) => boolean = deepEqual,
): Entry[] {
    const before = new Map(previous.map((entry) => [keyOf(entry), entry]));
    const kept = next.map((entry) => {
        const earlier = before.get(keyOf(entry));
        return earlier !== undefined && saysTheSame(earlier, entry) ? earlier : entry;
    });
    return kept.length === previous.length && kept.every((entry, index) => entry === previous[index]) ? previous : kept;
}
