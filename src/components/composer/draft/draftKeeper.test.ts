import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { holdSessions } from '@/sync/ops/testing/playedRelay';
import type { Session } from '@/sync/records';
import { storage } from '@/sync/storage/storage';
import { sampleKezMetadata, sampleSession } from '@/sync/storage/testing/sampleRecords';
import { DraftKeeper } from './draftKeeper';

vi.mock('@/sync/ops/kezDraftWriter');
beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

const { setAppState } = (globalThis as unknown as { ombrixTest: { setAppState(state: string): void } }).ombrixTest;
const stored = () => storage.getState().sessions.s1?.draft ?? null;

function open(session: Partial<Session> = {}, text = '') {
    holdSessions(sampleSession(session));
    const replaced: string[] = [];
    const keeper: DraftKeeper = new DraftKeeper('s1', text, (next) => {
        replaced.push(next);
        keeper.textChanged(next);
    });
    keeper.restore();
    onTestFinished(() => keeper.close());
    return { keeper, replaced };
}

it('saves at once when a draft comes or goes, and otherwise every two seconds, however fast one types', () => {
    const { keeper } = open();
    const type = (text: string, thenWait: number) => {
        keeper.textChanged(text);
        vi.advanceTimersByTime(thenWait);
        return stored();
    };
    expect([type('a', 0), type('ab', 1999), type('abc', 1), type('abcd', 1999)]).toEqual(['a', 'a', 'abc', 'abc']);
    expect(type('abcd', 1)).toBe('abcd');
    expect([type('abcde', 0), type('abcd', 5000), type('   ', 0)]).toEqual(['abcd', 'abcd', null]);
});

it.each<[string, (keeper: DraftKeeper) => void, string | null]>([
    ['the app is left', () => ['background', 'active'].map(setAppState), 'ab'],
    ['the composer goes away', (keeper) => keeper.close(), 'ab'],
    ['the message is sent', (keeper) => keeper.clear(), null],
])('settles what waits when %s', (_, happen, draft) => {
    const { keeper } = open({ draft: 'a' }, 'a');
    keeper.textChanged('ab');
    happen(keeper);
    expect([stored(), vi.getTimerCount()]).toEqual([draft, 0]);
});

it('loses no first letter, and brings back no deleted draft, before the keystroke has ended', () => {
    const { keeper, replaced } = open({ draft: 'a' }, 'a');
    keeper.textChanged('');
    keeper.restore();
    expect([stored(), replaced]).toEqual([null, []]);
    keeper.textChanged('b');
    keeper.close();
    expect(stored()).toBe('b');
});

it.each([
    ['fills an empty composer', 'stored', '', ['stored'], 'stored'],
    ['never replaces typed text', 'stored', 'typed', [], 'stored'],
    ['saves what was typed before the session was there', null, 'typed', [], 'typed'],
])('%s', (_, draft, text, replacedBy, after) => {
    expect([open({ draft }, text).replaced, stored()]).toEqual([replacedBy, after]);
});

it('shares each change of a Kez draft at once, and takes one from elsewhere but not its own echo', () => {
    const { keeper, replaced } = open({ metadata: sampleKezMetadata() });
    keeper.textChanged('a');
    keeper.textChanged('ab');
    expect([stored(), replaced]).toEqual(['ab', []]);
    for (const draft of ['from the computer', null]) storage.getState().updateSessionComposer('s1', { draft });
    expect([stored(), replaced]).toEqual([null, ['from the computer', '']]);
});

it('leaves the field of another harness alone when its stored draft changes', () => {
    const { replaced } = open({}, 'typed');
    storage.getState().updateSessionDraft('s1', 'other');
    expect(replaced).toEqual([]);
});
