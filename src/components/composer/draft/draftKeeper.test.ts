/*
 * Runs DraftKeeper against the real store with fake timers, and compares the stored draft with the
 * texts the keeper pushed into its field. Tests put a session into the store, open one or more
 * fields on it, type through textChanged, and then read both sides. Several fields may share the
 * session s1, which stands for screens lying over each other in the back stack.
 */
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { returnToDraft, storeTyped } from '@/sync/ops/sessionDraft';
import { holdSessions } from '@/sync/ops/testing/playedRelay';
import type { Session } from '@/sync/records';
import { storage } from '@/sync/storage/storage';
import { sampleKezMetadata, sampleSession } from '@/sync/storage/testing/sampleRecords';
import { DraftKeeper } from './draftKeeper';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

const { setAppState } = (globalThis as unknown as { ombrixTest: { setAppState(state: string): void } }).ombrixTest;
/**
 * Read afresh on each call. A missing session and a session without a draft both give null.
 */
const stored = () => storage.getState().sessions.s1?.draft ?? null;

/**
 * Opens a field with the stored draft. With `text` the field began empty, and that text was typed before its session
 * was there.
 */
function openField(text?: string) {
    const replaced: string[] = [];
    const made = text === undefined ? (stored() ?? '') : '';
    const keeper: DraftKeeper = new DraftKeeper('s1', made, (next) => {
        replaced.push(next);
        // A real field reports a replaced text as a change too. The keeper has already settled on
        // that text by then, so this call returns early and starts no save.
        keeper.textChanged(next);
    });
    keeper.begin(text ?? made);
    // An open keeper stays subscribed to the store and the app state, and would go on reacting to
    // s1 in later tests. Closing it a second time does no harm.
    onTestFinished(() => keeper.close());
    return { keeper, replaced };
}

function open(session: Partial<Session> = {}, text?: string) {
    // The session has to be in the store first, because openField reads its draft as the field's
    // first text.
    holdSessions(sampleSession(session));
    return openField(text);
}

it('saves at once when a draft comes or goes, and otherwise every two seconds, however fast one types', () => {
    const { keeper } = open();
    const type = (text: string, thenWait: number) => {
        keeper.textChanged(text);
        vi.advanceTimersByTime(thenWait);
        return stored();
    };
    // 'ab' starts a timer of 2000 ms. 'abc' comes at 1999 and does not restart it, so 1 ms later
    // the timer saves 'abc', the newest text. 'abcd' then starts a new one.
    expect([type('a', 0), type('ab', 1999), type('abc', 1), type('abcd', 1999)]).toEqual(['a', 'a', 'abc', 'abc']);
    expect(type('abcd', 1)).toBe('abcd');
    // Going back to the saved 'abcd' drops the timer that 'abcde' had started. Text of spaces
    // alone counts as no draft, so it is saved without the pause, as null.
    expect([type('abcde', 0), type('abcd', 5000), type('   ', 0)]).toEqual(['abcd', 'abcd', null]);
});

it.each<[string, (keeper: DraftKeeper) => void, string | null]>([
    ['the app is left', () => ['background', 'active'].map(setAppState), 'ab'],
    ['the composer goes away', (keeper) => keeper.close(), 'ab'],
    ['the session is about to go', () => storeTyped('s1'), 'ab'],
    ['the message is sent', (keeper) => keeper.clear(), null],
])('settles what waits when %s', (_, happen, draft) => {
    const { keeper } = open({ draft: 'a' });
    keeper.textChanged('ab');
    happen(keeper);
    // A timer count of 0 shows that the waiting save was used up or dropped, and cannot write
    // again later.
    expect([stored(), vi.getTimerCount()]).toEqual([draft, 0]);
});

it('loses no first letter, and brings back no deleted draft, before the keystroke has ended', () => {
    const { keeper, replaced } = open({ draft: 'a' });
    keeper.textChanged('');
    // The removal still waits in a timer of 0 ms. takeUp has to store it before it reads the
    // draft, or it would put 'a' back into the field.
    keeper.takeUp();
    expect([stored(), replaced]).toEqual([null, []]);
    keeper.textChanged('b');
    keeper.close();
    expect(stored()).toBe('b');
});

it.each([
    ['fills a composer that is empty', 'stored', '', ['stored'], 'stored'],
    ['goes before what was typed until the session came', 'stored', 'typed', ['stored\n\ntyped'], 'stored\n\ntyped'],
    ['gives way to its own continuation', 'typ', 'typed', [], 'typed'],
    ['begins with what was typed', null, 'typed', [], 'typed'],
])('a draft %s', (_, draft, text, replacedBy, after) => {
    // A field given a text starts with '' as its saved text, so begin decides by the typed text.
    // 'typed' contains 'typ' and stays as it is, but it does not contain 'stored', so the two are
    // joined.
    expect([open({ draft }, text).replaced, stored()]).toEqual([replacedBy, after]);
});

it('a field that lies below another one of its session takes up what became of the draft there', () => {
    const below = open({ draft: 'one' });
    below.keeper.textChanged('one two');
    below.keeper.store();
    const above = openField();
    above.keeper.textChanged('one two three');
    above.keeper.close();
    // This draft is not shared, so the lower field learns nothing from the store by itself. It
    // changes only when it takes up the draft.
    below.keeper.takeUp();
    expect([below.replaced, stored()]).toEqual([['one two three'], 'one two three']);

    // After sending, the lower field must become empty too, or it would still show the message
    // that was sent.
    const sending = openField();
    sending.keeper.clear();
    sending.keeper.close();
    below.keeper.takeUp();
    expect([below.replaced.at(-1), stored()]).toEqual(['', null]);
});

it('words that come back stand before the newest ones, in every field of the session', () => {
    const [below, above] = [open({ draft: 'a' }), openField()];
    above.keeper.textChanged('ab');
    // The waiting 'ab' must reach the store before 'back' is put ahead of it. Otherwise the older
    // 'a' would be joined and the newest letter lost.
    returnToDraft('s1', 'back');
    expect([below.replaced, above.replaced, stored()]).toEqual([['back\n\nab'], ['back\n\nab'], 'back\n\nab']);
    vi.runAllTimers();
    expect(stored()).toBe('back\n\nab');
});

it('shares each change of a Kez draft at once, and takes one from elsewhere but not its own echo', () => {
    const { keeper, replaced } = open({ metadata: sampleKezMetadata() });
    keeper.textChanged('a');
    keeper.textChanged('ab');
    // No time has passed, so these saves did not wait for a timer. The store reports each of them
    // back, but the keeper had already noted the text as saved and leaves the field alone.
    expect([stored(), replaced]).toEqual(['ab', []]);
    for (const draft of ['from the computer', null]) storage.getState().updateSessionComposer('s1', { draft });
    expect([stored(), replaced]).toEqual([null, ['from the computer', '']]);
});

it('leaves the field of another harness alone when its stored draft changes', () => {
    const { replaced } = open({}, 'typed');
    storage.getState().updateSessionDraft('s1', 'other');
    expect(replaced).toEqual([]);
});
