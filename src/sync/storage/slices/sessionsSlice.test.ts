/*
 * Runs the session actions on a real store over real persistence, with only the push of composers
 * replaced. The tests feed relay records in through applySessions, act as the user would and read
 * the state back. Creating another store stands for a restart of the app: what was in memory is
 * gone, what was persisted remains. Sessions without a given id share the sample's id, s1, so
 * applying twice means first a known record and then a refresh of it.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { accountStore } from '@/platform/storage/keyValueStore';
import type { Session } from '../../records';
import { provideComposerPush } from '../composerPush';
import * as persistence from '../persistence';
import { buildSessionRowData } from '../sessionList/sessionRowData';
import { createStorage } from '../storage';
import { sampleKezMetadata, sampleMetadata, sampleSession } from '../testing/sampleRecords';

let storage: ReturnType<typeof createStorage>;
/**
 * Looks the store up on each call, so that after a restart it reads the new one.
 */
const state = () => storage.getState();
const apply = (...sessions: Partial<Session>[]) => state().applySessions(sessions.map(sampleSession));

// Persistence is cleared before the store is created, so the new store finds nothing that an
// earlier test has saved. The push does nothing unless a test provides its own.
beforeEach(() => {
    persistence.clearPersistence();
    provideComposerPush({ flushPending: () => {}, flushAhead: () => {}, drop: () => {} });
    storage = createStorage();
});

describe('a refresh', () => {
    it('tells nobody when nothing changed, and replaces only what did', () => {
        apply({ id: 'a' }, { id: 'b' });
        const before = state();
        const listener = vi.fn();
        storage.subscribe(listener);
        apply({ id: 'a' }, { id: 'b' });
        expect(listener).not.toHaveBeenCalled();
        // Session a changes and b is sent again unchanged. One notice for the whole batch is
        // expected, and b must keep its identity so that its row need not draw again.
        apply({ id: 'a', activeAt: 5000 }, { id: 'b' });
        expect(listener).toHaveBeenCalledOnce();
        expect(state().sessions.b).toBe(before.sessions.b);
        // The home list does not show signs of life.
        expect(state().sessionListViewData).toBe(before.sessionListViewData);
    });

    it('never removes a session', () => {
        apply({ id: 'a' });
        // The second batch lacks a, which must not count as its removal.
        apply({ id: 'b', active: false });
        expect(state().sessionsData).toEqual(['online', state().sessions.a, 'offline', state().sessions.b]);
        expect(state().getActiveSessions()).toEqual([state().sessions.a]);
    });
});

describe('results that came while the app was closed', () => {
    const resultAt = (lastMeaningfulMessageAt: number, fields: Partial<Session> = {}) =>
        apply({ metadata: sampleMetadata({ lastMeaningfulMessageAt }), ...fields });
    // Opens the session, which notes its newest result as seen, and leaves it again, so that later
    // results do not arrive while it is on screen.
    const open = () => {
        state().setCurrentViewingSession('s1');
        state().setCurrentViewingSession(null);
    };

    it.each<[string, () => void, () => void, boolean]>([
        ['newer than those seen here', open, () => resultAt(2), true],
        ['seen before', open, () => resultAt(1), false],
        ['in a session that works on', open, () => resultAt(2, { thinking: true }), false],
        ['in a session that has ended', open, () => resultAt(2, { active: false }), false],
        ['in a session that was never open here', () => {}, () => resultAt(2), false],
    ])('%s', (_, look, start, isUnread) => {
        // The first run knows the result with stamp 1 and perhaps opens it. After the restart a
        // result with stamp 2 is newer than the seen one and marks the session, while stamp 1
        // again does not. A session never opened here has no seen stamp to compare with and stays
        // unmarked.
        resultAt(1);
        look();
        storage = createStorage();
        start();
        expect(state().unreadSessionIds.has('s1')).toBe(isUnread);
        // The mark stays through another start until the user opens the session.
        storage = createStorage();
        start();
        expect(state().unreadSessionIds.has('s1')).toBe(isUnread);
        // Opening now notes the current result as seen, so the next start with the same record
        // finds nothing unread.
        open();
        storage = createStorage();
        start();
        expect([...state().unreadSessionIds]).toEqual([]);
    });
});

describe('unread', () => {
    const working = { thinking: true };
    const asking = { agentState: { requests: { r: { tool: 'Bash' } } } };
    // A question to the user is no work, unlike a permission request: a session left with just a
    // question counts as finished.
    const questioning = { agentState: { communications: { c: { kind: 'form' } } } };

    // The mark needs a change from busy to idle. Working and then idle gives it; idle twice does
    // not, nor does going offline. Null means that no earlier record is applied, and a session
    // first seen idle has no change to report.
    it.each<[string, Partial<Session> | null, Partial<Session>, boolean]>([
        ['its work ended', working, {}, true],
        ['a permission request is gone', asking, {}, true],
        ['only a question is left', working, questioning, true],
        ['it still works', working, working, false],
        ['it asks for leave now', working, asking, false],
        ['it went offline', working, { active: false }, false],
        ['it was idle before', {}, {}, false],
        ['it was not known before', null, {}, false],
    ])('when %s', (_, before, after, isUnread) => {
        if (before) apply(before);
        apply(after);
        expect(state().unreadSessionIds.has('s1')).toBe(isUnread);
    });

    it('ends when the session is on screen', () => {
        apply(working);
        // The work ends unseen here, which sets the mark that opening the session must remove. The
        // second round ends while the session is still on screen and must not set it at all.
        apply({});
        state().setCurrentViewingSession('s1');
        expect([...state().unreadSessionIds]).toEqual([]);
        apply(working);
        apply({});
        expect([...state().unreadSessionIds]).toEqual([]);
    });
});

it.each<[string, Partial<Session>, boolean]>([
    ['archived', { metadata: sampleKezMetadata({ lifecycleState: 'archived' }) }, false],
    ['stopped', { active: false }, false],
    ['as it was', {}, true],
    ['a stopped Kez session', { metadata: sampleKezMetadata(), active: false }, true],
])('the archiving mark when a refresh shows the session %s', (_, refreshed, stays) => {
    // The session starts with the metadata of the refresh, so a Kez session is one from the
    // beginning and the refresh does not change its kind.
    apply({ metadata: refreshed.metadata ?? sampleMetadata() });
    state().markArchiving('s1');
    // The row shows as archived because of the mark alone, before any refresh.
    expect(state().sessionListViewData).toMatchObject([{ type: 'header' }, { session: { archived: true } }]);
    apply(refreshed);
    // A plain session that has stopped loses the mark, but a stopped Kez session keeps it until
    // its metadata says archived.
    expect(state().archivingSessionIds.has('s1')).toBe(stays);
    // Must also work when the refresh has already taken the mark away.
    state().unmarkArchiving('s1');
    expect(state().archivingSessionIds.size).toBe(0);
});

describe('drafts', () => {
    const restart = () => {
        storage = createStorage();
    };
    // The modes are mere filler; stamp and text decide these cases.
    const record = (draftUpdatedAt: number, text: string) => {
        const modes = { providerId: 'p', modelId: 'm', effort: '', serviceTier: null, permissionMode: '' };
        return { metadata: sampleKezMetadata({ draftUpdatedAt, draft: { ...modes, text } }) };
    };

    it('survive a restart, spaces do not', () => {
        apply({ id: 'a' }, { id: 'b' });
        // The leading space is part of the text and is kept, while a draft of nothing but white
        // space is not stored and comes back as null.
        state().updateSessionDraft('a', ' hello');
        state().updateSessionDraft('b', '  \n');
        state().updateSessionDraft('unknown', 'text');
        restart();
        apply({ id: 'a' }, { id: 'b' });
        expect([state().sessions.a?.draft, state().sessions.b?.draft]).toEqual([' hello', null]);
        state().updateSessionDraft('a', '');
        // An emptied draft removes its entry instead of storing an empty text. The map also shows
        // that the unknown id left nothing behind.
        expect(persistence.loadSessionDrafts()).toEqual({});
    });

    it('and last-sent times of a session that comes late are not lost', () => {
        apply({ id: 'a' }, { id: 'late' });
        state().updateSessionDraft('late', 'long text');
        // The mock answers a single call, so it stands directly before the action whose time it
        // fixes.
        vi.spyOn(Date, 'now').mockReturnValueOnce(77);
        state().markSessionMessageSent('late');
        restart();
        // Only a is known in this run, and its draft and time are saved. These writes must keep
        // the stored entries of late, which the next run then finds.
        apply({ id: 'a' });
        state().updateSessionDraft('a', 'short');
        state().markSessionMessageSent('a');
        restart();
        apply({ id: 'a' });
        apply({ id: 'late' });
        expect(state().sessions.late).toMatchObject({ draft: 'long text', lastMessageSentAt: 77 });
    });

    it('of two tabs of a browser stay beside each other', () => {
        const first = storage;
        restart();
        const second = storage;
        // Both stores have their sessions before either writes, so neither learns of the other's
        // draft from its own start. Each write must therefore change just its own entry: a store
        // that wrote back its whole map would erase the other's text.
        for (const tab of [first, second]) {
            tab.getState().applySessions([sampleSession({ id: 'a' }), sampleSession({ id: 'b' })]);
        }
        first.getState().updateSessionDraft('a', 'one');
        second.getState().updateSessionDraft('b', 'two');
        first.getState().updateSessionDraft('a', 'one more');
        expect(persistence.loadSessionDrafts()).toEqual({ a: 'one more', b: 'two' });
    });

    it('go with a deleted session', () => {
        // One session of each kind, because a Kez composer is stored apart from plain drafts.
        apply({ id: 'a' }, { id: 'kez', metadata: sampleKezMetadata() });
        state().updateSessionDraft('a', 'text');
        state().markSessionMessageSent('a');
        state().updateSessionComposer('kez', { draft: 'text', draftUpdatedAt: 5 });
        state().setCurrentViewingSession('a');
        state().applyMessagesLoaded('a');
        for (const id of ['a', 'kez']) state().deleteSession(id);
        expect(state()).toMatchObject({ sessions: {}, sessionMessages: {}, sessionListViewData: [] });
        expect(state().currentViewingSessionId).toBe('a');
        expect(state().sessionsData).toHaveLength(3);
        const left = accountStore.getAllKeys().map((key) => accountStore.getString(key));
        // Whatever key is left may hold only an empty map, so no text or time outlives its
        // session.
        expect(left).toEqual(['{}', '{}', '{}']);
        apply({ id: 'a' });
        expect(state().sessions.a).toMatchObject({ draft: null, lastMessageSentAt: undefined });
    });

    it('of a Kez session come back from this device and are sent at once', () => {
        const metadata = sampleKezMetadata({ draftUpdatedAt: 100 });
        apply({ metadata });
        state().updateSessionComposer('s1', { draft: 'mine', draftUpdatedAt: 200, permissionMode: 'plan' });
        restart();
        // Checks at the moment of the push that the restored draft is already in the state, since
        // a push that reads the store earlier would miss it.
        const flushPending = vi.fn(() => expect(state().sessions.s1?.draft).toBe('mine'));
        provideComposerPush({ flushPending, flushAhead: vi.fn(), drop: vi.fn() });
        apply({ metadata });
        // The repeated record must not push again: the stored copy counts only at the first sight
        // of the session.
        apply({ metadata });
        expect(flushPending.mock.calls).toEqual([['s1']]);
        expect(state().sessions.s1).toMatchObject({ draftUpdatedAt: 200, permissionMode: 'plan' });

        apply(record(300, 'theirs'));
        // The device copy follows when the relay's composer wins, so 'mine' is no longer what a
        // restart would load.
        expect(persistence.loadKezComposerDraft('s1')).toMatchObject({ text: 'theirs', draftUpdatedAt: 300 });
    });

    it.each<[string, number, string, string | null]>([
        ['the text that was sent', 100, 'old', null],
        ['a text of this device, the answer to whose write was lost', 150, 'sent', null],
        ['what another device had typed on', 160, 'old and new', 'old and new'],
    ])(
        'of a Kez session that was sent without a connection before the app ended: the record holds %s',
        (_, stamp, text, draft) => {
            apply(record(100, 'old'));
            state().updateSessionComposer('s1', { draft: 'sent', draftUpdatedAt: 150, ownDrafts: [150] });
            // The text written at 150 is sent and the composer emptied at 200, newer than each
            // record below. Text from the relay comes back only if this device neither knew it,
            // like 'old', nor wrote it itself, like the one at 150. At 160 'old and new' is
            // neither, so it appears, still under the stamp 200.
            state().updateSessionComposer('s1', { draft: null, draftUpdatedAt: 200 });
            restart();
            apply(record(stamp, text));
            expect(state().sessions.s1).toMatchObject({ draft, draftUpdatedAt: 200 });
        },
    );
});

it('changes only the modes that are given, null included', () => {
    apply({ metadata: sampleMetadata({ permissionMode: 'plan', modelMode: 'm' }) });
    state().updateSessionAgentModes('s1', { permissionMode: null });
    state().updateSessionAgentModes('unknown', { permissionMode: null });
    expect(state().sessions).toMatchObject({ s1: { permissionMode: null, modelMode: 'm' } });
});

it('forgets when it last wrote to a session that will never come', () => {
    // Saved before the store is created, which is how the times of an earlier run reach it.
    persistence.saveSessionLastMessageSentAt({ here: 1, late: 2, deleted: 3 });
    storage = createStorage();
    apply({ id: 'here' });
    // Here late has not been applied either, but the callback does not name it as deleted, so its
    // time must stay.
    state().forgetStoredSessions((id) => id === 'deleted');
    expect(persistence.loadSessionLastMessageSentAt()).toEqual({ here: 1, late: 2 });
});

// Every object inherits these names, so a plain lookup in a record would find something that was
// never put there. Actions have to look for own entries.
describe.each(['constructor', 'valueOf', '__proto__'])('the id "%s"', (id) => {
    it('names no record', () => {
        apply({});
        const before = state();
        before.updateSessionDraft(id, 'Text');
        before.updateSessionAgentModes(id, { permissionMode: 'plan' });
        before.updateSessionComposer(id, { draft: 'Text' });
        before.markSessionMessageSent(id);
        before.applyOlderMessagesLoading(id, true);
        before.applyOlderMessagesPagination(id, { hasMore: true });
        before.applyProjectAvatar(id, null);
        before.deleteMachine(id);
        // The very same state object shows that none of the calls above wrote anything, not even
        // an equal copy.
        expect(state()).toBe(before);
        expect(before.isMutableToolCall(id, 'call')).toBe(true);
        expect(() => before.applyMessages(id, [])).not.toThrow();
    });

    it('is no computer and no project of a row', () => {
        const session = sampleSession({ projectId: id, metadata: sampleMetadata({ machineId: id }) });
        // The empty maps hold no computer and no project, yet have inherited values under these
        // ids, which must not reach the row.
        const row = buildSessionRowData(session, new Set(), new Set(), {}, {});
        expect(row).toMatchObject({ machineOffline: false, projectName: null });
    });
});
