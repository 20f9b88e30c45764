/*
 * Runs `sendMessage` against a played engine, whose relay answers from `played.answers` under keys
 * of method and path. A test puts session `s1` in place or withholds it, often lets something
 * happen while the send is under way, and then compares the returned boolean with the posted
 * records, alerts and notifications. Answer functions double as hooks: code in the `PUT /blob`
 * answer runs in the middle of an upload. Tests about waiting switch to fake timers before they
 * send, and each test gets a fresh engine.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { decryptBlob } from '@/encryption/blob';
import { files } from '@/platform/storage/files';
import { systemPrompt } from '../../agents/systemPrompt';
import {
    beginSessionEntry,
    clearSessionEntry,
    failSessionEntry,
    sessionEntries,
} from '../../newSession/start/sessionEntry';
import type { ImagePickerItem, SendMessageOptions } from '../../outgoing';
import type { Session } from '../../records';
import { sampleKezMetadata, sampleMachine, sampleMetadata, sampleSession } from '../../storage/testing/sampleRecords';
import { PlayedEngine } from '../testing/playedEngine';
import { sendMessage } from './sendMessage';

const POSTS = 'POST /v3/sessions/s1/messages';
const REQUEST_UPLOAD = 'POST /v1/sessions/s1/attachments/request-upload';
const OLD_CLI = 'The message was not sent: this session has not finished syncing. Please try again.';

let played: PlayedEngine;

beforeEach(async () => {
    played = await PlayedEngine.signedIn();
    // An empty list is enough for the relay to count as having accepted the post, so by default a
    // send succeeds.
    played.answers[POSTS] = () => ({ messages: [] });
    // Counts requests and not finished uploads: one whose upload then fails has still used up its
    // number.
    let count = 0;
    played.answers[REQUEST_UPLOAD] = () => ({ uploadUrl: 'https://files.example/blob', ref: `ref${++count}` });
    played.answers['PUT /blob'] = () => ({});
});
afterEach(() => {
    played.close();
    vi.useRealTimers();
});

/**
 * Waits for delivery, so that `true` means the relay has taken the message. The options come last
 * and can override that.
 */
const send = (text: string, options?: SendMessageOptions) =>
    sendMessage(played.engine, 's1', text, { awaitDelivery: true, ...options });

interface FileRecord {
    content: { data: { ev: { ref: string } } };
}

/** The records that were posted, as the agent reads them. */
async function sent(): Promise<unknown[]> {
    // Uses the keys the session has at the time of the call. After new keys were set, records
    // posted under the old ones can no longer be expected to open here.
    const keys = played.encryption.getSessionEncryption('s1')!;
    // Uploads are requested under `/v1/`, so this prefix leaves only the posted messages. The
    // records keep the order in which they were posted, because `Promise.all` returns results in
    // the order of its input.
    const posts = played.requests.filter(({ path }) => path.startsWith('/v3/'));
    const entries = posts.flatMap(({ body }) => body?.messages ?? []);
    return Promise.all(entries.map(({ content }) => keys.decryptRaw(content)));
}

/**
 * Makes a picked picture whose file holds its own name as bytes. An upload can thus be recognized
 * by its decrypted content, and the size follows from the name: "one" has 3 bytes, "too large" has
 * 9. Overriding `uri` leaves the new path without a file, since the bytes are written to the
 * default one.
 */
function image(name: string, fields: Partial<ImagePickerItem> = {}): ImagePickerItem {
    const uri = `file:///picked/${name}`;
    void files.write(uri, new TextEncoder().encode(name));
    return { id: name, uri, name, size: name.length, width: 4, height: 3, mimeType: 'image/png', ...fields };
}

it('tells the agent what the session and the user have chosen', async () => {
    await played.hold(sampleSession());
    played.state.updateSessionAgentModes('s1', { modelMode: 'default', permissionMode: 'plan' });
    const onAccepted = vi.fn();
    // The spaces around the text must reach the agent untouched, while the display text travels
    // separately in the meta fields.
    expect(await send(' Hi ', { displayText: 'Shown', onAccepted })).toBe(true);
    const meta = { sentFrom: 'android', appendSystemPrompt: systemPrompt, permissionMode: 'plan', model: null };
    // Compared as text, because the order of the fields counts.
    expect(JSON.stringify(await sent())).toBe(
        JSON.stringify([
            { role: 'user', content: { type: 'text', text: ' Hi ' }, meta: { ...meta, displayText: 'Shown' } },
        ]),
    );
    expect(onAccepted).toHaveBeenCalledOnce();
    expect(played.operations.releaseSpawnedSession).toHaveBeenCalledWith('s1');
    expect(played.state.sessions.s1?.lastMessageSentAt).toBeGreaterThan(0);
});

describe('pictures', () => {
    it('are sealed and named ahead of the text', async () => {
        await played.hold(sampleSession());
        // A picture of unknown width still has to be sent, under its own ref and in its place.
        const images = [image('one'), image('two', { width: 0 })];
        expect(await send('Look', { attachments: images })).toBe(true);

        const file = { t: 'file', ref: 'ref1', name: 'one', size: 3, image: { width: 4, height: 3 } };
        expect(await sent()).toMatchObject([
            { role: 'session', content: { type: 'session', data: { role: 'user', ev: file } } },
            { content: { data: { ev: { ref: 'ref2', name: 'two' } } } },
            { role: 'user', content: { text: 'Look' } },
        ]);
        const uploads = played.requests.filter(({ method }) => method === 'PUT');
        // Opening the uploaded bodies with the blob key shows that the pictures were encrypted
        // before they left, and the list shows that they went in the order of picking.
        const blobKey = played.encryption.getSessionBlobKey('s1')!;
        expect(uploads.map(({ body }) => new TextDecoder().decode(decryptBlob(body, blobKey)!))).toEqual([
            'one',
            'two',
        ]);
        // The upload goes to the address the relay handed out, and the account's authorization
        // must not travel there.
        expect(uploads[0]!.headers.has('authorization')).toBe(false);
    });

    it('leave the time to choose another mode: their message goes out in that', async () => {
        await played.hold(sampleSession({ permissionMode: 'bypassPermissions' }));
        // The mode changes while the picture is uploading. Index 1 below is the text, behind the
        // picture's record at 0, and it must carry "plan": modes have to be read after the
        // uploads, not when the send begins.
        played.answers['PUT /blob'] = () => {
            played.state.updateSessionAgentModes('s1', { permissionMode: 'plan' });
            return {};
        };
        expect(await send('Look', { attachments: [image('one')] })).toBe(true);
        expect((await sent())[1]).toMatchObject({ meta: { permissionMode: 'plan' } });
    });

    it('hold their message back when one of them cannot be uploaded', async () => {
        await played.hold(sampleSession());
        const log = vi.spyOn(console, 'error').mockReturnValue();
        const images = [image('one'), image('two', { uri: 'file:///data/user/0/gone.png' })];
        // The array is evaluated from left to right, so the records are read after the send has
        // ended. Nothing may be posted, although the first picture could be uploaded: a message
        // goes out with all its pictures or not at all.
        expect([await send('Look', { attachments: images }), await sent()]).toEqual([false, []]);
        expect(played.alerts).toEqual([
            'Message Not Sent: An image for "New chat" could not be uploaded. Please try again.',
        ]);
        // The path of the picture is replaced by a placeholder, so that no local file name gets
        // into the log.
        expect(log.mock.calls).toEqual([
            [
                '[attachments] Failed to upload image attachment:',
                expect.objectContaining({
                    leg: 'blob-upload',
                    message: 'File not found: [local-file]',
                    platform: 'android',
                }),
            ],
        ]);
    });

    it('that have arrived are not uploaded again when the next one fails, unless the session has new keys', async () => {
        await played.hold(sampleSession());
        vi.spyOn(console, 'error').mockReturnValue();
        const attachments = [image('one'), image('two'), image('three')];
        // Empties the request log while counting, so each count covers only what came since the
        // last one. `sent()` reads the same log and must therefore be called before this.
        const uploads = () => played.requests.splice(0).filter(({ method }) => method === 'PUT').length;
        let room = 2;
        // `room` is the number of uploads that still succeed. With 2, the first two pass and the
        // third gets a 500, which makes three PUT requests in all.
        played.answers['PUT /blob'] = () => (room-- > 0 ? {} : new Response('', { status: 500 }));
        expect([await send('Look', { attachments }), uploads()]).toEqual([false, 3]);
        room = 1;
        expect(await send('Look', { attachments })).toBe(true);
        const refs = (await sent()).slice(0, 3).map((record) => (record as FileRecord).content.data.ev.ref);
        // The third picture had ref3 in the failed attempt, so its second upload gets ref4. The
        // first two keep their refs and are not uploaded again, which leaves one PUT request.
        expect([refs, uploads()]).toEqual([['ref1', 'ref2', 'ref4'], 1]);

        room = 3;
        // Blobs sealed with the old key are of no use to a session with new keys, so all three
        // pictures have to go up once more.
        played.encryption.removeSessionEncryption('s1');
        await played.encryption.initializeSessions([['s1', null]]);
        expect([await send('Look', { attachments }), uploads()]).toEqual([true, 3]);
    });

    // The numbers are the expected alerts and notifications. Each event happens during the upload,
    // just before it fails, so the app state and the signal must be looked at when the failure is
    // told and not when the send began.
    it.each([
        ['by a dialog', () => {}, 1, 0],
        ['also by a notification while the app is away', () => played.setAppState('background'), 1, 1],
        ['to nobody who has called it off', (cancel: AbortController) => cancel.abort(), 0, 0],
    ])('that cannot be uploaded are told of %s', async (_, happens, alerts, notifications) => {
        await played.hold(sampleSession());
        vi.spyOn(console, 'error').mockReturnValue();
        const cancel = new AbortController();
        played.answers['PUT /blob'] = () => {
            happens(cancel);
            return new Response('', { status: 500 });
        };
        expect(await send('Look', { attachments: [image('one')], signal: cancel.signal })).toBe(false);
        expect([played.alerts.length, played.notifications.size]).toEqual([alerts, notifications]);
    });

    it('that are under way when the phone is put away, and freezes, have a warning laid out until they arrive', async () => {
        await played.hold(sampleSession());
        // Does nothing until the upload has been asked for. The wait below is needed because
        // calling it earlier would leave the upload open for good.
        let arrive = (_: object) => {};
        played.answers['PUT /blob'] = () => new Promise((resolve) => (arrive = resolve));
        const outcome = send('Look', { attachments: [image('one')] });
        await vi.waitFor(() => expect(played.asked).toContain('PUT /blob'));
        played.setAppState('background');
        // The warning is scheduled ahead with a delay of 30 seconds, because a frozen app could
        // not raise it later. Arrival has to withdraw it again.
        expect([...played.notifications.values()]).toMatchObject([{ title: 'Message not sent', afterSeconds: 30 }]);
        arrive({});
        expect(await outcome).toBe(true);
        await vi.waitFor(() => expect(played.notifications.size).toBe(0));
    });

    // The limit of 4 bytes fits the names of the pictures below: "good" and "jpeg" have exactly 4
    // and pass by size, "too large" has 9 and does not.
    const kez = (mediaTypes: string[], enabled = true) =>
        sampleKezMetadata({ capabilities: { attachments: { enabled, maxBytes: 4, mediaTypes } } as never });

    const unsupported = 'Images Not Supported: This agent does not support image attachments. Images were not sent.';
    const refused = (name: string) =>
        `Message Not Sent: This agent does not accept "${name}" because of its size or type.`;
    // `count` is the number of picture records that go out with the text; `undefined` means that
    // the whole message is held back. An agent that takes no pictures at all still gets the text,
    // unless that is blank. A policy that refuses one picture stops everything, and the alert
    // names the first one refused: "too large" where PNG is allowed, but already "good" where only
    // WebP is.
    it.each([
        ['a harness without pictures', sampleMetadata({ flavor: 'gemini' }), 'Hi', 0, unsupported],
        ['a harness without pictures and no text', sampleMetadata({ flavor: 'gemini' }), ' ', undefined, unsupported],
        ['a policy that admits one of them', kez(['image/png']), 'Hi', undefined, refused('too large')],
        ['a policy that admits none', kez(['image/webp']), '', undefined, refused('good')],
        ['a Kez session that takes none', kez(['image/*'], false), 'Hi', 0, unsupported],
    ])('are told apart by %s', async (_, metadata, text, count, alert) => {
        await played.hold(sampleSession({ metadata }));
        const images = [image('good'), image('too large'), image('jpeg', { mimeType: 'image/jpeg' })];
        expect(await send(text, { attachments: images })).toBe(count !== undefined);
        expect(played.alerts).toEqual([alert]);
        expect(await sent()).toHaveLength(count === undefined ? 0 : count + 1);
    });
});

describe('nothing is sent', () => {
    const young = sampleSession({ active: false, metadata: sampleMetadata({ flavor: 'agy' }) });

    it('in a mode that the command line does not know, and nothing is uploaded', async () => {
        const metadata = sampleMetadata({ version: '1.0.0' });
        await played.hold(sampleSession({ metadata }));
        played.state.updateSessionAgentModes('s1', { permissionMode: 'auto' });
        expect(await send('Hi', { attachments: [image('one')] })).toBe(false);
        expect(played.alerts).toEqual([
            expect.stringContaining("(v1.0.0) does not support the 'auto' permission mode"),
        ]);
        // The mode is checked before the first request, so a refused message costs no upload.
        expect(played.requests).toEqual([]);
    });

    it('to a session that does not come in time', async () => {
        vi.useFakeTimers();
        played.answers['GET /v1/sessions'] = () => new Promise(() => {});
        const outcome = send('Hi');
        // The wait has to end between 12.8 and 12.9 seconds: there is no alert at the first mark
        // and one at the second.
        await vi.advanceTimersByTimeAsync(12_800);
        expect(played.alerts).toEqual([]);
        await vi.advanceTimersByTimeAsync(100);
        expect(await outcome).toBe(false);
        expect(played.alerts).toEqual([`Error: ${OLD_CLI}`]);
    });

    // An archived session refuses messages only once the phone can be sure of its state. While the
    // socket is still connecting or a session entry is open, that state may be out of date and the
    // message goes out. The last send has neither excuse, so the count stays at the two earlier
    // messages.
    it('to an agent that has ended for good, but for all that its phone may not have heard', async () => {
        const metadata = sampleMetadata({ flavor: 'agy', lifecycleState: 'archived' });
        await played.hold(sampleSession({ active: false, metadata }));
        played.state.applyMachines([sampleMachine()]);
        played.state.setSocketStatus('connecting');
        expect(await send('Before the line is up')).toBe(true);
        played.state.setSocketStatus('connected');
        beginSessionEntry('s1');
        expect(await send('While it comes up')).toBe(true);
        clearSessionEntry('s1');
        expect([await send('Too late'), (await sent()).length]).toEqual([false, 2]);
        expect(played.alerts).toEqual([expect.stringMatching(/^Message Not Sent: This session has ended/)]);
    });

    // The boolean tells whether the message leaves. Each event comes at 3.9 seconds, when the
    // message is neither accepted nor refused, and the outcome is read at 4.1, just past the
    // limit. Word that the computer is gone also lets the message out, since waiting for a sign of
    // life has no point then.
    it.each<[string, () => void, boolean]>([
        ['its first sign of life', () => played.hold(sampleSession({ ...young, active: true })), true],
        ['word that its computer has gone', () => played.state.applyMachines([sampleMachine({ active: false })]), true],
        ['nothing', () => {}, false],
    ])('to an agent that may have just started before four seconds have brought %s', async (_, happens, leaves) => {
        vi.useFakeTimers();
        await played.hold(young);
        played.state.applyMachines([sampleMachine()]);
        const onAccepted = vi.fn();
        const outcome = send('Hi', { onAccepted });
        await vi.advanceTimersByTimeAsync(3_900);
        expect([onAccepted.mock.calls, played.alerts]).toEqual([[], []]);
        happens();
        await vi.advanceTimersByTimeAsync(200);
        expect([await outcome, played.alerts.length]).toEqual([leaves, leaves ? 0 : 1]);
    });

    it('to an agent that looks ended when its writer leaves the app, whose timers stand still from then on', async () => {
        vi.useFakeTimers();
        await played.hold(young);
        played.state.applyMachines([sampleMachine()]);
        const outcome = send('Hi');
        await vi.advanceTimersByTimeAsync(1_000);
        expect(played.notifications.size).toBe(0);
        // One second into the wait the app goes to the background. The send must settle at once,
        // because the rest of the four seconds might not pass there; the notification reaches a
        // user who no longer sees the alert.
        played.setAppState('background');
        expect([await outcome, played.alerts.length, played.notifications.size]).toEqual([false, 1, 1]);
    });

    // Each event takes away something the send relied on when it began, so it has to check again
    // after the upload. It then ends silently: no alert, no post, and nothing added to the
    // transcript.
    it.each<[string, (cancel: AbortController) => void]>([
        ['the caller cancels', (cancel) => cancel.abort()],
        ['another account signs in', () => (played.engine.account = null)],
        ['the session is deleted', () => void played.push({ t: 'delete-session', sid: 's1' })],
        ['the session gets new keys', () => renewKeys()],
    ])('when %s during an upload', async (_, happen) => {
        await played.hold(sampleSession());
        const cancel = new AbortController();
        played.answers['PUT /blob'] = () => {
            happen(cancel);
            return {};
        };
        expect(await send('Hi', { attachments: [image('one')], signal: cancel.signal })).toBe(false);
        expect(played.alerts).toEqual([]);
        expect(played.asked).not.toContain(POSTS);
        expect(played.state.sessionMessages.s1).toBeUndefined();
    });

    // Does not wait for the new keys, so the upload's answer comes back right after the old ones
    // were removed.
    function renewKeys(): void {
        played.encryption.removeSessionEncryption('s1');
        void played.encryption.initializeSessions([['s1', new Uint8Array(32)]]);
    }
});

it('a start that had given up on its session goes on by itself once somebody writes there', async () => {
    await played.hold(sampleSession());
    beginSessionEntry('s1');
    // The callback clears the entry, so the empty state at the end shows that the start was taken
    // up again.
    failSessionEntry('s1', 'Not yet', async () => clearSessionEntry('s1'));
    await send('Hi');
    expect(sessionEntries.getState()).toEqual({});
});

describe('a session that was just started', () => {
    const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds);
    const hasSent = () => played.asked.includes(POSTS);
    /** Sets the relay's answers to requests for the session list, in their order. The last one is repeated. */
    const lists = (...answers: (() => unknown)[]) => {
        played.answers['GET /v1/sessions'] = () => (answers.length > 1 ? answers.shift()! : answers[0]!)();
    };
    const empty = () => ({ sessions: [] });
    const silent = () => new Promise(() => {});
    let listed: () => object;
    // Runs after the outer `beforeEach`, so the engine is already signed in. The session is only
    // prepared for the list and not held, which is why each send here has to wait for it.
    beforeEach(async () => {
        vi.useFakeTimers();
        const entry = await played.listed();
        listed = () => ({ sessions: [entry] });
    });

    it('is waited for', async () => {
        // The first list lacks the session and the second has it. The message is still waiting at
        // 299 ms and gone by 309, so the second request follows after a pause of about 300 ms.
        lists(empty, listed);
        void send('Hi', { source: 'new_session' });
        await pass(299);
        expect(hasSent()).toBe(false);
        await pass(10);
        expect(hasSent()).toBe(true);
    });

    it('is there with the list that brings it, though another one was asked for since', async () => {
        // The second request stays unanswered. A send that waited for the newest request to finish
        // would hang, although the first list has already brought the session.
        lists(listed, silent);
        void send('Hi', { source: 'new_session' });
        played.engine.loops.sessions.invalidate();
        await pass(10);
        expect(hasSent()).toBe(true);
    });

    it('may be listed some seconds later, when the relay tells of it', async () => {
        lists(empty, empty, empty, listed);
        void send('Hi', { source: 'new_session' });
        await pass(4_000);
        // Three requests have come back empty and the fourth answer is still unused, so the send
        // has stopped asking by itself without giving up. The push makes the engine ask again, and
        // that list brings the session.
        expect([played.asked.length, played.alerts]).toEqual([3, []]);
        void played.push({ t: 'new-session', id: 's1', createdAt: 1, updatedAt: 1 });
        await pass(10);
        expect(hasSent()).toBe(true);
    });

    // Time in the background must not count against the wait, be it 3.9 seconds or an hour. In the
    // first case the second pass is 0 ms long. Only one request is made while the app is away, and
    // the return starts the next.
    it.each([3_900, 3_600_000])('is still waited for when somebody returns to the app after %s ms', async (ms) => {
        lists(() => new Response('', { status: 503 }), listed);
        played.setAppState('background');
        void send('Hi', { source: 'new_session' });
        await pass(3_900);
        expect([played.asked.length, played.alerts]).toEqual([1, []]);
        await pass(ms - 3_900);
        expect(played.alerts).toEqual([]);
        played.setAppState('active');
        await pass(1_100);
        expect(hasSent()).toBe(true);
    });

    it('gets its message in the pocket too, where the line is back after a while and tells of it', async () => {
        lists(() => new Response('', { status: 503 }));
        played.setAppState('background');
        void send('Hi', { source: 'new_session' });
        await pass(25_000);
        // The app stays in the background throughout, so it is the push and not a return to the
        // app that makes the send go on.
        lists(listed);
        void played.push({ t: 'new-session', id: 's1', createdAt: 1, updatedAt: 1 });
        await pass(1_000);
        expect(hasSent()).toBe(true);
    });
});

// The relay refuses posts until `isUp` is set, so the message is still waiting when the event
// happens. Afterwards the relay works again in all three cases: this delivers the waiting message,
// but must not turn the outcome to `true` for one that was given up or deleted.
it.each<[string, () => unknown, boolean]>([
    ['has reached the relay', () => {}, true],
    ['was given up in the background', () => vi.advanceTimersByTimeAsync(30_000), false],
    ['went with its session', () => played.push({ t: 'delete-session', sid: 's1' }), false],
])('who waits for delivery learns that the message %s', async (_, happens, hasArrived) => {
    await played.hold(sampleSession());
    let isUp = false;
    played.answers[POSTS] = () => (isUp ? { messages: [] } : new Response('', { status: 503 }));
    vi.useFakeTimers();
    const outcome = send('My answer');
    await vi.advanceTimersByTimeAsync(100);
    played.setAppState('background');
    await happens();
    isUp = true;
    await vi.advanceTimersByTimeAsync(3_000);
    expect(await outcome).toBe(hasArrived);
});

describe('a Kez session', () => {
    const capabilities = { messageReceipts: true, attachments: { enabled: false } } as never;
    const hold = (fields: Partial<Session> = {}) =>
        played.hold(sampleSession({ metadata: sampleKezMetadata({ capabilities }), ...fields }));

    // The session is busy in both cases. Only the message from the chat is marked as queued; the
    // first message of a new session is not, even though `thinking` is set.
    it.each([
        ['chat', true],
        ['new_session', false],
    ])('is told by "%s" whether it was busy: %s', async (source, queuedWhileBusy) => {
        await hold({ thinking: true });
        await send('Hi', { source });
        expect(await sent()).toMatchObject([{ meta: { expectsAcceptance: true, queuedWhileBusy } }]);
    });

    // The composer is cleared only if the draft has the words that were sent, was not touched
    // since, and the message did not come from the voice. With `changedAt` 2 the words are the
    // same but the time differs from 1, so the user has edited the draft meanwhile and it must
    // stay.
    it.each([
        ['the same', 'chat', 'Hi', 1, true],
        ['another text', 'chat', 'Other', 1, false],
        ['changed meanwhile', 'chat', 'Hi', 2, false],
        ['left alone by the voice', 'voice', 'Hi', 1, false],
    ])('keeps its draft unless it was sent: %s', async (_, source, draft, changedAt, cleared) => {
        await hold();
        played.state.updateSessionComposer('s1', { draft, draftUpdatedAt: 1 });
        const outcome = send('Hi', { source });
        // Lets the send get started before the draft is written again, so that the change falls
        // into the time of sending.
        await Promise.resolve();
        played.state.updateSessionComposer('s1', { draft, draftUpdatedAt: changedAt });
        await outcome;
        expect(played.operations.clearKezComposer).toHaveBeenCalledTimes(cleared ? 1 : 0);
    });
});
