/*
 * Checks how a session list is merged into what the device holds: which side is newer, when a
 * missing session counts as deleted, and what is kept of it. `refresh` serves the given entries
 * and runs `fetchSessions` once. The entries are made before the request and `meanwhile` runs
 * before the reply is returned, so what `meanwhile` changes is newer than the list although the
 * list arrives after it. Some effects, such as loading messages or asking after a missing session,
 * go on after `refresh` has resolved, and those tests wait for them or move a fake clock.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { Encryption } from '@/encryption/encryption';
import * as persistence from '../../storage/persistence';
import { sampleMetadata, sampleSession } from '../../storage/testing/sampleRecords';
import { sendMessage } from '../sending/sendMessage';
import { PlayedEngine } from '../testing/playedEngine';
import { handleEphemeralUpdate } from '../updates/ephemeral';
import { fetchSessions } from './sessions';

let played: PlayedEngine;
/** Happens after the relay has written its list and before the app has read it. */
let meanwhile: () => unknown;

beforeEach(async () => {
    played = await PlayedEngine.signedIn();
    meanwhile = () => {};
});
afterEach(() => {
    played.close();
    vi.useRealTimers();
});

/**
 * Takes `unknown`, so that malformed entries can be served too. The answer stays in place
 * afterwards, so a list that the engine requests by itself later gets the same entries, until the
 * next call.
 */
async function refresh(...sessions: unknown[]): Promise<void> {
    played.answers['GET /v1/sessions'] = async () => {
        await meanwhile();
        return { sessions };
    };
    await fetchSessions(played.engine);
}

/**
 * Looks the session up at each call, because a change replaces the state object and an earlier
 * reference would show old values.
 */
const session = (id = 's1') => played.state.sessions[id];

it('leaves out what cannot be opened, and keeps a session whose metadata make no sense', async () => {
    // Made from another key than the account's, so metadata that it encrypts cannot be opened
    // here.
    const wrong = await Encryption.create(new Uint8Array(32).fill(8));
    // Only `lost` is left out, as its own key cannot be opened. `odd` has metadata of the wrong
    // shape and `foreign` has metadata under a wrong key; both stay, without a host, so the user
    // still sees that they exist.
    await refresh(
        await played.listed({ id: 'lost', dataEncryptionKey: 'AAAA' }),
        await played.listed({ id: 'odd', metadata: { host: 1 } as never }),
        { ...(await played.listed({ id: 'foreign' })), metadata: await wrong.encryptRaw(sampleMetadata()) },
        await played.listed(),
    );
    expect(Object.values(played.state.sessions).map(({ id, metadata }) => [id, metadata?.host])).toEqual([
        ['odd', undefined],
        ['foreign', undefined],
        ['s1', 'desk'],
    ]);
    expect(played.state.isDataReady).toBe(true);
});

it('a second refresh opens nothing and tells nobody', async () => {
    const list = await Promise.all(
        ['a', 'b'].map((id) => played.listed({ id, agentState: { controlledByUser: true } })),
    );
    await refresh(...list);
    const before = played.state;
    // Set up after the first refresh, so it counts only what the second one decrypts.
    const decrypt = vi.spyOn(played.encryption.legacyEncryption, 'decrypt');
    await refresh(...list);
    expect(decrypt).not.toHaveBeenCalled();
    // Compares identity, not content: even a write of equal values would make a new state object
    // and wake its subscribers.
    expect(played.state).toBe(before);
});

it('what changed while the list was under way is newer than the list', async () => {
    // Held and listed sessions agree at first, so a difference after the refresh can come only
    // from `live`.
    const held = sampleSession({ metadataVersion: 1, agentStateVersion: 1, projectId: 'p1' });
    await played.hold(held, sampleSession({ id: 'deleted' }));
    // Made before `meanwhile` runs, so both entries show the state before the change and before
    // the deletion.
    const list = [await played.listed({ projectId: 'p1' }), await played.listed({ id: 'deleted' })];
    const live = {
        metadata: sampleMetadata({ host: 'new' }),
        metadataVersion: 2,
        agentState: { requests: { r1: { tool: 'Bash', arguments: {}, createdAt: 1 } } },
        agentStateVersion: 2,
        seq: 9,
        projectId: null,
        projectUpdatedAt: 9_000,
        active: false,
        activeAt: 9_000,
        // A field for which `mergeListed` has no rule.
        dataEncryptionKey: 'newer',
    };
    meanwhile = async () => {
        played.state.applySessions([{ ...held, ...live }]);
        await played.push({ t: 'delete-session', sid: 'deleted' });
    };
    await refresh(...list);
    expect(session()).toMatchObject(live);
    expect(session('deleted')).toBeUndefined();

    // The next list is newer again.
    meanwhile = () => {};
    // Beats the live values on each count: `seq` 10 over 9, both versions 3 over 2, and `activeAt`
    // 9,500 over 9,000. The list must win now, or a field once changed here would stay fixed.
    await refresh(await played.listed({ seq: 10, metadataVersion: 3, agentStateVersion: 3, activeAt: 9_500 }));
    expect(session()).toMatchObject({ seq: 10, metadataVersion: 3, agentState: {}, active: true, activeAt: 9_500 });
});

it('a session that was deleted while the phone was away goes, and one whose messages are there stays', async () => {
    await played.hold(...['s1', 'deleted', 'unlisted'].map((id) => sampleSession({ id })));
    // Absence from a list is not enough to drop a session. The engine asks for its messages: a 404
    // confirms the deletion of `deleted`, while an empty page shows that `unlisted` still exists.
    played.answers['GET /v3/sessions/deleted/messages'] = () => new Response('', { status: 404 });
    played.answers['GET /v3/sessions/unlisted/messages'] = () => ({ messages: [], hasMore: false });
    // An empty list while sessions are held is doubted. It may not even lead to questions about
    // single sessions, so the list stays the only request.
    await refresh();
    expect(played.asked).toEqual(['GET /v1/sessions']);
    await refresh(await played.listed());
    await vi.waitFor(() => expect(Object.keys(played.state.sessions)).toEqual(['s1', 'unlisted']));
});

it('a session stays that one list lacks, though the relay once did not know its messages', async () => {
    await played.hold(...['s1', 'back'].map((id) => sampleSession({ id })));
    played.answers['GET /v3/sessions/back/messages'] = () => ({ messages: [], hasMore: false });
    // Stands for an earlier 404 about the messages. The first list names `back` again, which has
    // to clear the mark; otherwise the second list, which lacks it, would be enough to drop the
    // session.
    played.engine.streams.of('back').isMissing = true;
    await refresh(await played.listed(), await played.listed({ id: 'back' }));
    await refresh(await played.listed());
    expect(Object.keys(played.state.sessions)).toEqual(['s1', 'back']);
});

it('a heartbeat that waits is older than the list', async () => {
    await played.hold(sampleSession());
    const heartbeat = { type: 'activity', id: 's1', active: true, activeAt: 5_000, thinking: true };
    // Heartbeats are gathered and written later. These two arrive before the list is requested, so
    // the list already knows better.
    handleEphemeralUpdate(played.engine, heartbeat);
    handleEphemeralUpdate(played.engine, { ...heartbeat, activeAt: 5_001 });
    await refresh(await played.listed({ active: false, activeAt: 5_001 }));
    // The waiting heartbeat has the same `activeAt` as the listed one, 5,001, so the times cannot
    // decide. If it were written now, the ended session would show as active and working again.
    played.engine.activity.flush();
    expect(session()).toMatchObject({ active: false, thinking: false });
});

it('says of a session that it is gone only when told so, and of one that does not open that it is locked', async () => {
    await played.hold(sampleSession({ id: 'deleted' }));
    await played.push({ t: 'delete-session', sid: 'deleted' });
    const { soughtIds } = played.engine;
    // Ids that screens look for. `new` is listed and opens. `unreadable` is named, but its entry
    // lacks everything else, so it counts as locked. `never` is not in the list and counts as
    // gone.
    for (const id of ['new', 'unreadable', 'never']) soughtIds.add(id);
    // Sought only after the list was written, so its absence there proves nothing. It has to stay
    // sought until the next list.
    meanwhile = () => soughtIds.add('newer');
    await refresh(await played.listed({ id: 'new' }), { id: 'unreadable' });
    expect([...played.state.goneSessionIds]).toEqual(['deleted', 'never']);
    expect([...played.state.lockedSessionIds]).toEqual(['unreadable']);
    expect([...soughtIds]).toEqual(['newer']);
});

it('an agent that has ended works no more; one that runs works on', async () => {
    await played.hold(sampleSession({ id: 'a', thinking: true }), sampleSession({ id: 'b', thinking: true }));
    // Both were working. The list reports `b` as inactive, and an agent that does not run cannot
    // be working; for `a` it gives no reason to change anything.
    await refresh(await played.listed({ id: 'a' }), await played.listed({ id: 'b', active: false }));
    expect([session('a')?.thinking, session('b')?.thinking]).toEqual([true, false]);
});

it('knows of an agent that began to work before its session was listed, whatever its computer takes the time for', async () => {
    // The time of 500 comes from the clock of the agent's computer, which may be far off. So the
    // order of arrival has to decide, not a comparison with the listed times.
    const activity = { type: 'activity', id: 's1', active: true, activeAt: 500, thinking: true } as const;
    // Arrives before the list is requested, so the list, which calls `ended` inactive, is newer.
    // The heartbeat of `s1` comes during the request and wins over the same listed state.
    handleEphemeralUpdate(played.engine, { ...activity, id: 'ended' });
    meanwhile = () => handleEphemeralUpdate(played.engine, activity);
    await refresh(await played.listed({ active: false }), await played.listed({ id: 'ended', active: false }));
    expect(session()).toMatchObject({ active: true, thinking: true, thinkingAt: 500 });
    expect(session('ended')).toMatchObject({ active: false, thinking: false });
});

it('brings the messages of a session that was asked for before it was known', async () => {
    const message = await played.stored(1, { role: 'user', content: { type: 'text', text: 'Hello' } });
    played.answers['GET /v3/sessions/s1/messages'] = () => ({ messages: [message], hasMore: false });
    // Asks for the messages while `s1` is still unknown, as a screen opened from a link may do.
    // The wish must not be lost: once the list has brought the session, its messages have to
    // follow.
    played.engine.streams.of('s1').loop.invalidate();
    await refresh(await played.listed());
    await vi.waitFor(() => expect(played.state.sessionMessages.s1?.messages).toHaveLength(1));
});

it('an odd entry costs only itself', async () => {
    const odd = await Promise.all(
        [{ projectId: {} }, { id: 7 }, { updatedAt: 'now' }].map((fields) =>
            played.listed({ id: 'odd', ...fields } as never),
        ),
    );
    // Null and the three entries with a field of the wrong type are dropped one by one. The last
    // entry lacks its agent state and has null as its version, which is allowed, so `s1` still
    // arrives.
    await refresh(null, ...odd, { ...(await played.listed()), agentState: undefined, agentStateVersion: null });
    expect(Object.keys(played.state.sessions)).toEqual(['s1']);
});

it('forgets what the device kept for sessions that were deleted while the app did not run, once two lists lack them', async () => {
    vi.useFakeTimers();
    const ids = ['s1', 'unreadable', 'deleted'];
    // The engine from `beforeEach` was made with real timers. This one runs on the fake clock, and
    // starts with an unsent message for each of the three sessions, as if left from an earlier
    // run.
    played.close();
    played = await PlayedEngine.signedIn(
        {},
        ids.map((id) => ({ sessionId: id, localId: id, content: '', createdAt: 1 })),
    );
    persistence.saveSessionDrafts(Object.fromEntries(ids.map((id) => [id, 'Half a thought'])));
    const modes = { permissionMode: null, modelMode: null, effortLevel: null, serviceTier: null };
    for (const id of ids) persistence.saveKezComposerDraft(id, { text: 'Half a thought', draftUpdatedAt: 1, ...modes });
    // Collects the ids from the three places where a device keeps a user's words: the session
    // drafts, the composer drafts and the unsent messages. They have to be cleared together.
    const kept = () => [
        Object.keys(persistence.loadSessionDrafts()).sort(),
        persistence.listKezComposerDrafts().sort(),
        played.unsentMessages.map(({ sessionId }) => sessionId).sort(),
    ];
    // An empty list names none of the sessions, but is too doubtful to forget anything for.
    await refresh();
    expect(kept()).toEqual(Array(3).fill([...ids].sort()));
    // The first list that counts and lacks `deleted`. `unreadable` cannot be opened, yet it is
    // named, so its words have to stay.
    await refresh(await played.listed(), { id: 'unreadable' });
    // At 59 seconds a single list may still have been wrong. At 61 seconds the absence has been
    // confirmed, and only the words of `deleted` go.
    await vi.advanceTimersByTimeAsync(59_000);
    expect(kept()).toEqual(Array(3).fill([...ids].sort()));
    await vi.advanceTimersByTimeAsync(2_000);
    expect(kept()).toEqual(Array(3).fill(['s1', 'unreadable']));
});

it('keeps the words of a session that the relay does not know for a while, and drops them when somebody deletes it', async () => {
    vi.useFakeTimers();
    await played.hold(...['s1', 'lost'].map((id) => sampleSession({ id })));
    const own = [await played.listed(), await played.listed({ id: 'lost' })] as const;
    // The relay refuses both to show the messages of `lost` and to take new ones, which makes it
    // look deleted although no deletion was announced.
    const unknown = () => new Response('', { status: 404 });
    played.answers['GET /v3/sessions/lost/messages'] = unknown;
    played.answers['POST /v3/sessions/lost/messages'] = unknown;
    // Makes `lost` disappear with a draft half typed and a message unsent. It is used twice, since
    // the two ways to go on, a return and a deletion, start from the same state.
    const vanish = async () => {
        // A composer stores the last letters with a delay.
        played.operations.storeTyped.mockImplementation((id) => played.state.updateSessionDraft(id, 'Half a thought'));
        played.state.updateSessionDraft('lost', 'Half a tho');
        await sendMessage(played.engine, 'lost', 'On its way');
        await refresh(own[0]);
        await vi.advanceTimersByTimeAsync(5_000);
        expect(session('lost')).toBeUndefined();
    };
    await vanish();
    played.answers['GET /v3/sessions/lost/messages'] = () => ({ messages: [], hasMore: false });
    // The relay knows `lost` again, in its list as well as in its messages, before the wait for
    // forgetting its words is over.
    await refresh(...own);
    played.engine.streams.of('lost').loop.invalidate();
    // Goes well beyond that minute, to show that the return has called the forgetting off and not
    // merely come before it.
    await vi.advanceTimersByTimeAsync(70_000);
    expect(session('lost')).toMatchObject({ draft: 'Half a thought' });
    expect(played.state.sessionMessages.lost?.messages).toMatchObject([
        { text: 'On its way', sendError: 'The server does not know this session any more.' },
    ]);

    played.answers['GET /v3/sessions/lost/messages'] = unknown;
    await vanish();
    // Now a deletion is announced. There is nothing left to doubt, so drafts and unsent messages
    // go at once, without the wait.
    await played.push({ t: 'delete-session', sid: 'lost' });
    expect([persistence.loadSessionDrafts(), played.unsentMessages]).toEqual([{}, []]);
});

it('takes the word of a relay that was restored from a copy, and keeps what only this device has', async () => {
    const requests = (id: string) => ({ requests: { [id]: { tool: 'Bash', arguments: {}, createdAt: 1 } } });
    // The id is made of text and number, so `Lost` and `New` are two different messages although
    // both get `seq` 2.
    const say = (seq: number, text: string) =>
        played.stored(seq, { role: 'user', content: { type: 'text', text } }, { id: `${text}${seq}` });
    const serve = (messages: unknown[]) => {
        played.answers['GET /v3/sessions/s1/messages'] = () => ({ messages, hasMore: false });
    };
    const texts = () => played.state.sessionMessages.s1?.messages.map((message) => 'text' in message && message.text);
    await refresh(await played.listed({ metadataVersion: 3, agentStateVersion: 1, agentState: requests('lost') }));
    serve([await say(1, 'Kept'), await say(2, 'Lost')]);
    // After a restart only the transcripts of opened sessions and of working agents are loaded
    // again. Without this mark the expected messages would not come back.
    played.engine.streams.of('s1').wasOpened = true;
    played.engine.streams.of('s1').loop.invalidate();
    await vi.waitFor(() => expect(texts()).toContain('Lost'));
    played.state.updateSessionDraft('s1', 'Half a thought');
    // The relay fails for the moment, so the message stays unsent and exists only on this device.
    played.answers['POST /v3/sessions/s1/messages'] = () => new Response('', { status: 503 });
    await sendMessage(played.engine, 's1', 'On its way');

    // From here on the relay's versions are lower, in its list as well as in its updates.
    const metadata = sampleMetadata({ host: 'restored' });
    // Metadata go from version 3 to 2 and the agent state from 1 to 0. Versions only rise
    // otherwise, so the session has to be taken anew instead of the held values winning as newer.
    const entry = await played.listed({ metadata, metadataVersion: 2, agentStateVersion: 0 });
    serve([await say(1, 'Kept')]);
    await refresh(entry);
    expect(session()).toMatchObject({ metadata, metadataVersion: 2, draft: 'Half a thought' });
    expect(session()?.agentState).toEqual({});
    // `Lost` is unknown to the restored relay and goes, `Kept` is loaded again, and the unsent
    // message survives the emptied transcript.
    await vi.waitFor(() => expect(texts()).toEqual(['On its way', 'Kept']));
    const value = await played.encryption.encryptRaw(requests('new'));
    // Version 1 was seen before the relay went back. Had the device remembered it, this update
    // would look old and be ignored.
    await played.push({ t: 'update-session', id: 's1', agentState: { version: 1, value } });
    // Likewise `seq` 2 was already taken by `Lost`. The message counts only because the stream
    // started over.
    await played.push({ t: 'new-message', sid: 's1', message: await say(2, 'New') });
    expect(session()?.agentState).toEqual(requests('new'));
    await vi.waitFor(() => expect(texts()).toContain('New'));
    expect(played.unsentMessages).toHaveLength(1);
});

// In the first row the update names the project that is held already, so no value changes, yet it
// is newer than the list and `p1` stays. In the second it tells only of a picture.
it.each([
    ['returns to its project while the list is under way', { projectId: 'p1' }, 'p1'],
    ['gets a picture while the list is under way', { avatar: null, avatarVersion: 2 }, 'p2'],
])('a session that %s is in the right one', async (_what, news, projectId) => {
    await played.hold(sampleSession({ projectId: 'p1' }));
    // Dated 9,000, later than the 8,000 of the listed session. If that date alone decided, the
    // news about the picture would also keep the old `p1`, though it says nothing of the project;
    // there the list's `p2` has to win.
    meanwhile = () => played.push({ t: 'update-session', id: 's1', ...news }, { createdAt: 9_000 });
    await refresh(await played.listed({ projectId: 'p2', updatedAt: 8_000 }));
    expect(session()?.projectId).toBe(projectId);
});
