/*
 * Runs two `UnsentMessages` over one shared in-memory store to check that neither instance drops
 * what the other has saved.
 */
import { expect, it } from 'vitest';
import type { UnsentMessage } from '../../storage/persistence';
import { UnsentMessages } from './unsentMessages';

it('what two tabs of a browser have not sent is kept beside each other, and goes once it has arrived', () => {
    let stored: readonly UnsentMessage[] = [];
    const store = {
        load: () => stored,
        save: (messages: readonly UnsentMessage[]) => {
            stored = messages;
        },
    };
    const message = (localId: string) => ({ sessionId: 's1', localId, content: 'sealed', createdAt: 1 });
    const [first, second] = [1, 2].map(() => new UnsentMessages(store, () => {})) as [UnsentMessages, UnsentMessages];
    first.add(message('one'));
    second.add(message('two'));
    // `first` has never held 'two', so its save finds it in the store as another tab's and puts it
    // in front: two, one, three. Hence the sort below.
    first.add(message('three'));
    expect(stored.map(({ localId }) => localId).sort()).toEqual(['one', 'three', 'two']);
    // Leaves 'two' stored, which only `second` can remove.
    first.confirm(new Set(['one', 'three']));
    second.confirm(new Set(['two']));
    expect(stored).toEqual([]);
});
