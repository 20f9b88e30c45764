/*
 * Builds its lists from fresh objects, so that identity shows which entries were taken over from
 * the earlier list.
 */
import { expect, it } from 'vitest';
import { keepEntries } from './keepEntries';

it('only what changed is new, wherever it stands now', () => {
    // The first letter is the id, so 'b+' is a changed 'b' and not a new entry.
    const make = (...states: string[]) => states.map((state) => ({ id: state[0]!, inner: { state } }));
    const before = make('a', 'b', 'c');
    const keep = (next: typeof before) => keepEntries(before, next, ({ id }) => id);
    expect(keep(make('a', 'b', 'c'))).toBe(before);

    const [first, second, third] = keep(make('c', 'b+', 'a'));
    expect([first === before[2], second === before[1], third === before[0]]).toEqual([true, false, true]);
    expect(keep(make('a', 'b'))).toHaveLength(2);
});
