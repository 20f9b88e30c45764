/*
 * Checks how mergeSession joins a relay record, the held record and what the device has stored.
 * Most cases are rows of a table that go through check, which fills the given fields up to whole
 * sessions, merges them once and compares the outcome. The groups follow the two branches of the
 * merge: a plain session takes its modes from the metadata or keeps the local ones, and a Kez
 * session weighs the stamps of two composers. One test stands apart from the tables, because it
 * compares objects by identity over several merges.
 */
import { describe, expect, it } from 'vitest';
import type { KezComposerMode, Metadata } from '@/wire/metadata';
import type { Session, UnwrittenMode } from '../../records';
import type { StoredKezComposerDraft } from '../persistence';
import { sampleKezMetadata, sampleMetadata, sampleSession } from '../testing/sampleRecords';
import { mergeSession } from './sessionMerge';

interface Case {
    name: string;
    incoming: Partial<Session>;
    /**
     * Left out when the session is seen for the first time, which is when a stored Kez composer
     * may count.
     */
    held?: Partial<Session>;
    stored?: { draft?: string; lastMessageSentAt?: number; kezComposer?: StoredKezComposerDraft };
    /**
     * Names just the fields that the case is about. A field given as undefined is still checked
     * and must be undefined.
     */
    result: Partial<Session>;
    /**
     * Left out, it means false, so a row that does not name it also checks that the composer is
     * not reported as newer than the relay's.
     */
    isAhead?: boolean;
}

function check({ incoming, held, stored, result, isAhead = false }: Case): void {
    // An absent held record has to stay undefined. Filled up from the sample, it would pass for a
    // known session.
    const merged = mergeSession(sampleSession(incoming), held && sampleSession(held), {
        draft: stored?.draft,
        lastMessageSentAt: stored?.lastMessageSentAt,
        // Null tells the merge that the device has no copy. It asks for one only while the held
        // session has neither readable Kez metadata nor a draft stamp.
        loadKezComposer: () => stored?.kezComposer ?? null,
    });
    expect(merged.session).toMatchObject(result);
    expect(merged.isAhead).toBe(isAhead);
}

describe('every session', () => {
    const todos = [{ content: 'test', status: 'pending' as const }];
    const latestUsage = {
        inputTokens: 1,
        outputTokens: 1,
        cacheCreation: 0,
        cacheRead: 0,
        contextSize: 1,
        timestamp: 1,
    };

    // The presence in the record is ignored: an active session with presence 7 becomes 'online',
    // an inactive one takes its activeAt, here 5. Held values come before stored ones, so a
    // last-sent time of 9 beats 3. The null avatar in the last row shows that null from the relay
    // counts as a value.
    it.each<Case>([
        { name: 'is online while active', incoming: { active: true, presence: 7 }, result: { presence: 'online' } },
        { name: 'else was last active', incoming: { active: false, activeAt: 5 }, result: { presence: 5 } },
        {
            name: 'keeps its last-sent time over the stored one',
            incoming: {},
            held: { lastMessageSentAt: 9 },
            stored: { lastMessageSentAt: 3 },
            result: { lastMessageSentAt: 9 },
        },
        {
            name: 'takes the stored last-sent time at first',
            incoming: {},
            stored: { lastMessageSentAt: 3 },
            result: { lastMessageSentAt: 3 },
        },
        {
            name: 'keeps what the transcript told of it',
            incoming: {},
            held: { todos, latestUsage },
            result: { todos, latestUsage },
        },
        {
            name: 'takes everything else from the incoming record',
            incoming: { thinking: true, projectId: 'p2', avatar: null },
            held: { thinking: false, projectId: 'p1' },
            result: { thinking: true, projectId: 'p2', avatar: null },
        },
    ])('$name', check);

    it('keeps the very same record when nothing changed, and the parts that did not', () => {
        // Builds new metadata and a new agent state on each call. The identity checks below can
        // therefore pass only if the merge compares by content and hands back the held objects.
        const read = (activeAt: number) =>
            sampleSession({ activeAt, metadata: sampleKezMetadata({ models: [] }), agentState: { requests: {} } });
        const stored = { draft: undefined, lastMessageSentAt: undefined, loadKezComposer: () => null };
        // The first record goes through the merge as well, so that derived fields such as presence
        // already have their final form. A raw sample could differ from its own merge and spoil
        // the next comparison.
        const held = mergeSession(read(1), undefined, stored).session;
        expect(mergeSession(read(1), held, stored).session).toBe(held);
        // Only activeAt moves, from 1 to 2. The session must be a new object, or nobody would
        // notice the change, while its unchanged parts keep their identity.
        const later = mergeSession(read(2), held, stored).session;
        expect(later).not.toBe(held);
        expect(later.metadata).toBe(held.metadata);
        expect(later.agentState).toBe(held.agentState);
    });
});

describe('a plain session', () => {
    // A mode chosen here that the relay's record may not show yet. While the record says
    // 'default', which is in mayHold, the held 'plan' stands. 'acceptEdits' is not in the list, so
    // it must come from elsewhere: it replaces 'plan' and the mark goes.
    const pending: UnwrittenMode = { meaning: 'chosen', mayHold: ['auto', 'default'] };
    // Puts the key into the metadata even for null. That matters, because a null there clears the
    // local mode, while metadata without the key leaves it alone.
    const withMode = (permissionMode: string | null) => ({ metadata: sampleMetadata({ permissionMode }) });
    // The draft falls through on empty text as well as on null: a held '' gives way to the stored
    // 'b', and if nothing has text the result is null. In the late record, version 1 meets a held
    // version 2, so the held metadata decides and its version stays. A mode on the incoming
    // session itself, such as 'stray', is not used; modes come from metadata or the held record.
    it.each<Case>([
        {
            name: 'draft: the held one first',
            incoming: { draft: 'c' },
            held: { draft: 'a' },
            stored: { draft: 'b' },
            result: { draft: 'a' },
        },
        {
            name: 'draft: then the stored one',
            incoming: { draft: 'c' },
            held: { draft: '' },
            stored: { draft: 'b' },
            result: { draft: 'b' },
        },
        { name: 'draft: then its own', incoming: { draft: 'c' }, result: { draft: 'c' } },
        { name: 'draft: else none', incoming: { draft: '' }, result: { draft: null } },
        {
            name: 'mode: metadata without the key leaves the local one',
            incoming: {},
            held: { permissionMode: 'plan' },
            result: { permissionMode: 'plan' },
        },
        {
            name: 'mode: metadata wins',
            incoming: withMode('default'),
            held: { permissionMode: 'plan' },
            result: { permissionMode: 'default' },
        },
        {
            name: 'mode: metadata wins with null',
            incoming: withMode(null),
            held: { permissionMode: 'plan' },
            result: { permissionMode: null },
        },
        {
            name: 'mode: one chosen here holds while the record says what was known of it',
            incoming: withMode('default'),
            held: { permissionMode: 'plan', unwrittenModes: { permissionMode: pending } },
            result: { permissionMode: 'plan', unwrittenModes: { permissionMode: pending } },
        },
        {
            name: 'mode: one chosen here yields to that of another device',
            incoming: withMode('acceptEdits'),
            held: { permissionMode: 'plan', unwrittenModes: { permissionMode: pending } },
            result: { permissionMode: 'acceptEdits', unwrittenModes: undefined },
        },
        {
            name: 'mode: a late record is no news',
            incoming: { ...withMode('default'), metadataVersion: 1 },
            held: { ...withMode('plan'), metadataVersion: 2, permissionMode: 'plan' },
            result: { permissionMode: 'plan', metadataVersion: 2 },
        },
        {
            name: 'mode: unreadable metadata leaves the local one',
            incoming: { metadata: null },
            held: { permissionMode: 'plan' },
            result: { permissionMode: 'plan' },
        },
        {
            name: 'mode: none known',
            incoming: { permissionMode: 'stray' },
            result: { permissionMode: null, modelMode: null, effortLevel: null },
        },
    ])('$name', check);
});

describe('a Kez session', () => {
    // The permission mode bears the name of its source, so a result tells at once whose modes were
    // taken. Provider 'p' and model 'm' appear in the session as the model mode 'p:m'.
    const mode = (permissionMode: string): KezComposerMode => ({
        providerId: 'p',
        modelId: 'm',
        effort: 'high',
        serviceTier: null,
        permissionMode,
    });
    // A null text leaves out the whole draft, so the modes come from lastMode and read 'last'. An
    // empty text keeps the draft object and with it the modes named 'server'. The further fields
    // are spread last and can replace lastMode.
    const server = (draftUpdatedAt: number | null, text: string | null, more: Partial<Metadata> = {}) =>
        sampleKezMetadata({
            draftUpdatedAt,
            draft: text === null ? null : { ...mode('server'), text },
            lastMode: mode('last'),
            ...more,
        });
    // A held session that last knew the relay's text as 'old' at stamp 100, unless other metadata
    // is given. That text decides whether a draft was typed here. Against a newer empty record at
    // 300, the draft 'old' equals the known text and is given up, while 'mine' differs and stays
    // with stamp 301, one above the record's, so that it can be written.
    const local = (draftUpdatedAt: number | null, draft: string | null, metadata = server(100, 'old')) => ({
        draft,
        draftUpdatedAt,
        metadata,
        permissionMode: 'local',
        modelMode: 'p:local',
        effortLevel: 'low',
        serviceTier: 'fast',
    });
    // The device's copy at stamp 200. It wins over a record at 100 and is then ahead, but loses to
    // one at 200, because a tie goes to the relay. Against an empty record at 300 it survives only
    // if isUnwritten is true, and then gets stamp 301.
    const kezComposer = {
        text: 'stored',
        draftUpdatedAt: 200,
        permissionMode: 'stored',
        modelMode: null,
        effortLevel: null,
        serviceTier: 'slow',
    };
    // One row takes these modes but sets the effort to 'low'. Its held session agrees with the
    // metadata it knew except for the effort, so just that one counts as chosen here and the other
    // modes follow the relay, although the local draft is newer.
    const serverState = { permissionMode: 'server', modelMode: 'p:m', effortLevel: 'high', serviceTier: null };
    // Each of these differs from the relay's modes and so counts as chosen on this device. They
    // also stay after a send, when both sides lack a text and the stamps and lastMode are equal;
    // another lastMode at the same stamp replaces them.
    const localModes = { permissionMode: 'local', modelMode: 'p:local', effortLevel: 'low', serviceTier: 'fast' };

    // The later stamp wins: a record at 100 loses to a local 200, one at 300 or 200 wins. Emptying
    // is the exception. With the local draft null at 200, a record with 'old and new' at 150 is
    // news, as this device knew only 'old', so its text is taken while stamp and modes stay local.
    // If 150 is listed in ownDrafts, the same record is the echo of this device's own write, and
    // the draft stays null.
    it.each<Case>([
        {
            name: 'keeps a newer local composer',
            incoming: { metadata: server(100, 'theirs') },
            held: local(200, 'mine'),
            result: { draft: 'mine', draftUpdatedAt: 200, ...localModes },
        },
        {
            name: 'keeps a local draft that was emptied later',
            incoming: { metadata: server(100, 'old') },
            held: local(200, null),
            result: { draft: null, draftUpdatedAt: 200, ...localModes },
        },
        {
            name: 'emptied without a connection, takes what another device had typed on and nobody saw here',
            incoming: { metadata: server(150, 'old and new') },
            held: local(200, null),
            result: { draft: 'old and new', draftUpdatedAt: 200, ...localModes },
        },
        {
            name: 'goes on taking what another device had typed on, also if a mode was chosen here since',
            incoming: { metadata: server(160, 'old and new') },
            held: local(200, 'old and', server(150, 'old and')),
            result: { draft: 'old and new', draftUpdatedAt: 200, ...localModes },
        },
        {
            name: 'does not bring back a text that another device has sent, if only a mode was chosen here',
            incoming: { metadata: server(300, '') },
            held: local(200, 'old'),
            result: { draft: '', draftUpdatedAt: 300, ...serverState },
        },
        {
            name: 'sent, stays empty when the answer to the write of its text comes late',
            incoming: { metadata: server(150, 'sent') },
            held: { ...local(200, null), ownDrafts: [150] },
            result: { draft: null, draftUpdatedAt: 200, ...localModes },
        },
        {
            name: 'typed in, has the modes that another device has chosen meanwhile',
            incoming: { metadata: server(100, 'theirs') },
            held: {
                ...local(200, 'mine', server(50, null)),
                ...{ permissionMode: 'last', modelMode: 'p:m', effortLevel: 'low', serviceTier: null },
            },
            result: { draft: 'mine', draftUpdatedAt: 200, ...serverState, effortLevel: 'low' },
        },
        {
            name: 'gives way to a newer server',
            incoming: { metadata: server(300, 'theirs') },
            held: local(200, 'mine'),
            result: { draft: 'theirs', draftUpdatedAt: 300, ...serverState },
        },
        {
            name: 'favours the server at equal stamps',
            incoming: { metadata: server(200, 'theirs') },
            held: local(200, 'mine'),
            result: { draft: 'theirs', draftUpdatedAt: 200, ...serverState },
        },
        {
            name: 'keeps an empty draft whose modes no message has taken along yet',
            incoming: { metadata: server(300, '') },
            held: local(200, 'mine', server(200, 'mine')),
            result: { draft: '', draftUpdatedAt: 300, ...serverState },
        },
        {
            name: 'keeps what was typed without a connection while another device has sent a message',
            incoming: { metadata: server(300, '') },
            held: local(200, 'mine'),
            result: { draft: 'mine', draftUpdatedAt: 301, ...serverState },
            isAhead: true,
        },
        {
            name: 'first seen: keeps the copy of what was typed without a connection',
            incoming: { metadata: server(300, null) },
            stored: { kezComposer: { ...kezComposer, isUnwritten: true } },
            result: { draft: 'stored', draftUpdatedAt: 301, permissionMode: 'last' },
            isAhead: true,
        },
        {
            name: 'first seen: drops the copy of what another device has sent since',
            incoming: { metadata: server(300, null) },
            stored: { kezComposer: { ...kezComposer, isUnwritten: false } },
            result: { draft: null, draftUpdatedAt: 300 },
        },
        {
            name: 'keeps what is typed while the harness takes the modes',
            incoming: { metadata: server(300, '', { lastMode: mode('server') }) },
            held: local(400, 'mine'),
            result: { draft: 'mine', draftUpdatedAt: 400, ...localModes },
        },
        {
            name: 'keeps the modes after a send',
            incoming: { metadata: server(200, null) },
            held: local(200, null),
            result: { draft: null, draftUpdatedAt: 200, ...localModes },
        },
        {
            name: 'takes the modes of a message sent elsewhere',
            incoming: { metadata: server(200, null, { lastMode: mode('elsewhere') }) },
            held: local(200, null),
            result: { draft: null, permissionMode: 'elsewhere', modelMode: 'p:m' },
        },
        {
            name: 'takes the modes when the stamp moved',
            incoming: { metadata: server(300, null) },
            held: local(200, null),
            result: { draft: null, draftUpdatedAt: 300, permissionMode: 'last' },
        },
        {
            name: 'keeps a local stamp that the server lacks',
            incoming: { metadata: server(null, 'theirs') },
            held: local(200, 'mine'),
            result: { draft: 'mine', draftUpdatedAt: 200 },
        },
        {
            name: 'keeps newer metadata, and decides by it',
            incoming: { metadata: server(100, 'late'), metadataVersion: 4 },
            held: { ...local(200, 'mine', server(200, 'theirs')), metadataVersion: 5 },
            result: { metadata: server(200, 'theirs'), metadataVersion: 5, draft: 'theirs' },
        },
        {
            name: 'first seen: a newer device copy wins and is ahead',
            incoming: { metadata: server(100, 'theirs') },
            stored: { kezComposer },
            result: {
                draft: 'stored',
                draftUpdatedAt: 200,
                permissionMode: 'stored',
                modelMode: null,
                serviceTier: 'slow',
            },
            isAhead: true,
        },
        {
            name: 'first seen: an older device copy does not count',
            incoming: { metadata: server(200, 'theirs') },
            stored: { kezComposer },
            result: { draft: 'theirs', ...serverState },
        },
        {
            name: 'first seen: without any copy the server applies',
            incoming: { metadata: server(null, null, { lastMode: null }), serviceTier: 'stray' },
            result: { draft: null, draftUpdatedAt: null, permissionMode: null, serviceTier: undefined },
        },
        {
            name: 'first readable after a record without metadata: the device copy is not lost',
            incoming: { metadata: server(100, 'theirs') },
            held: { metadata: null, draft: 'older' },
            stored: { kezComposer },
            result: { draft: 'stored', draftUpdatedAt: 200 },
            isAhead: true,
        },
        {
            name: 'unreadable for a moment: the composer stays',
            incoming: { metadata: null },
            held: local(200, 'mine'),
            result: { draft: 'mine', draftUpdatedAt: 200, ...localModes },
        },
    ])('$name', check);
});
