/*
 * Drives `ComposedSender` with a composer field, a session record and an engine that the tests
 * control. A sent message stays open until the test calls its `end`, while `onAccepted` stands for
 * the earlier moment when the message is queued. Between these two points the tests change the
 * field, the draft or the pictures, and then look at what is left.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { PictureTray } from '@/components/composer/pictures/pictureTray';
import type { PendingCommunication } from '@/sync/agents/agentQuestions';
import type { ImagePickerItem, SendMessageOptions } from '@/sync/outgoing';
import type { Session } from '@/sync/records';
import { sampleKezMetadata, sampleSession } from '@/sync/storage/testing/sampleRecords';
import { type Composed, ComposedSender, type ComposerHandle } from './sendComposed';

// Runs after a failed test too, so that a silenced console or fake timers do not leak into the
// next one.
afterEach(() => {
    vi.restoreAllMocks();
    vi.useRealTimers();
});

/**
 * Each call holds its own text. Two fields with equal text are still different handles, which the
 * case of the replaced composer needs.
 */
function field(text: string): ComposerHandle {
    let held = text;
    return {
        getMessage: () => held,
        setMessage: (next) => {
            held = next;
        },
        clearMessage: () => {
            held = '';
        },
        moveCaretToEnd: () => {},
    };
}

/** A session with a text in its composer, and an engine that answers when the test says so. */
function prepare(text: string, session: Partial<Session> = {}) {
    // Changed in place by the tests. The sender reaches it through functions, so it sees a new
    // composer or draft at its next look.
    const now = { composer: field(text) as ComposerHandle | null, session: sampleSession(session) };
    const sent: { text: string; options: SendMessageOptions; end(result: boolean | Promise<boolean>): void }[] = [];
    const removeImage = vi.fn();
    const replaceDraft = vi.fn();
    const cancelCommunication = vi.fn(async (..._: string[]) => {});
    // A real tray, so that taking a picture away reaches the sender through `follow`. The mock
    // `removeImage` only records calls and leaves the tray as it is.
    const tray = new PictureTray();
    const sender = new ComposedSender({
        readSession: () => now.session,
        replaceDraft,
        removeImage,
        followImages: (_, images, onTakenAway) => tray.follow(images, onTakenAway),
        cancelCommunication,
        // The promise settles only through `end`, which is kept with the text and options in the
        // order of sending.
        sendMessage: (_, words, options) => new Promise((end) => sent.push({ text: words, options, end })),
    });
    // The composer is looked up by a function, so setting `now.composer` to null plays a user who
    // has left the session.
    sender.follow('s1', () => now.composer);
    // Takes the text that the field holds at the moment of the call, unless the test passes its
    // own.
    const send = (more: Partial<Composed> = {}) =>
        sender.send({ sessionId: 's1', text: now.composer?.getMessage() ?? '', images: [], questions: [], ...more });
    return { now, tray, sender, sent, send, removeImage, replaceDraft, cancelCommunication };
}

type Now = ReturnType<typeof prepare>['now'];
const images = [{ id: 'a' }, { id: 'b' }] as ImagePickerItem[];
const form: PendingCommunication = { id: 'q1', createdAt: 1, kind: 'form', questions: [] };
/**
 * The stored draft equals the text in the field, as for a draft that is shared with the computer.
 * `stores` later raises the time from 1 to 2, so its draft counts as newer.
 */
const kez = { metadata: sampleKezMetadata(), draft: ' go ', draftUpdatedAt: 1 };
const stores = (draft: string | null) => (now: Now) => Object.assign(now.session, { draft, draftUpdatedAt: 2 });
const types = (text: string) => (now: Now) => now.composer?.setMessage(text);

// The last column is what the field holds after the message was accepted. Sent was " go ", so " go
// on" leaves "on", while a text that does not continue the sent one stays whole. A foreign draft
// from the computer keeps even the unchanged text in the field.
it.each<[string, Partial<Session>, (now: Now) => unknown, string]>([
    ['nothing happens', {}, () => {}, ''],
    ['the user types on', {}, types(' go on'), 'on'],
    ['the user writes something else', {}, types('No, wait'), 'No, wait'],
    ['another composer takes its place', {}, (now) => Object.assign(now, { composer: field(' go ') }), ''],
    ['the computer writes a draft', kez, stores('mine'), ' go '],
    ['the last keystroke is stored', { ...kez, draft: ' go' }, stores(' go '), ''],
    ['the user types on in a shared draft', kez, (now) => [types(' go on')(now), stores(' go on')(now)], 'on'],
    ['the engine clears the shared draft', kez, stores(null), ''],
    ['a draft on this device is stored', { draft: ' g' }, stores(' go'), ''],
])('while a message is queued %s', (_, session, meanwhile, left) => {
    const { now, sent, send, removeImage } = prepare(' go ', session);
    void send({ images });
    expect(sent).toMatchObject([
        { text: ' go ', options: { source: 'chat', attachments: images, awaitDelivery: false } },
    ]);
    // Sending alone does not empty the field; that waits for `onAccepted`. The engine's result is
    // still open when the field is checked again.
    expect(now.composer?.getMessage()).toBe(' go ');
    meanwhile(now);
    sent[0]?.options.onAccepted?.();
    expect([now.composer?.getMessage(), removeImage.mock.calls]).toEqual([
        left,
        [
            ['s1', 'a'],
            ['s1', 'b'],
        ],
    ]);
});

// Without a composer the stored draft is cut instead: "go further" minus the sent "go" leaves
// "further". "stay" does not begin with the sent text, so it is not replaced. The pictures are
// removed in all three cases, since they were sent.
it.each([
    ['go', [['s1', '']]],
    ['go further', [['s1', 'further']]],
    ['stay', []],
])('who has left with the draft "%s" finds only what was not sent', (draft, replaced) => {
    const { now, sent, send, removeImage, replaceDraft } = prepare('go', { draft });
    void send({ images });
    now.composer = null;
    sent[0]?.options.onAccepted?.();
    expect([replaceDraft.mock.calls, removeImage.mock.calls.length]).toEqual([replaced, 2]);
});

// The first call can be awaited although nobody ends it, because it never reaches the engine.
it('sends blanks only with a picture', async () => {
    const { sent, send } = prepare(' \n');
    await send();
    expect(sent).toEqual([]);
    void send({ images });
    expect(sent).toHaveLength(1);
});

// Open questions turn `awaitDelivery` on. The field is free again once the message is accepted,
// but a second message has to wait until the first is delivered.
it('withdraws the open questions after delivery, and takes no second message until then', async () => {
    const logged = vi.spyOn(console, 'error').mockImplementation(() => {});
    vi.useFakeTimers();
    const { now, sender, sent, send, cancelCommunication } = prepare('first');
    const shows = () => sender.isSending('s1');
    // Only the first withdrawal fails. The second question must be withdrawn all the same, and the
    // failure is merely logged.
    cancelCommunication.mockRejectedValueOnce('gone');
    const first = send({
        questions: [form, { id: 'q2', createdAt: 2, kind: 'unsupported', rawKind: 'vote', title: null }],
    });
    sent[0]?.options.onAccepted?.();
    now.composer?.setMessage('second');
    await send();
    // The elements are evaluated in order. `advanceTimersByTime` returns a truthy object, so the
    // second `shows()` runs 300 ms later: the sending is not reported at once, but it is by then.
    expect([shows(), vi.advanceTimersByTime(300) && shows()]).toEqual([false, true]);
    expect([sent.length, sent[0]?.options.awaitDelivery, cancelCommunication.mock.calls]).toEqual([1, true, []]);

    sent[0]?.end(true);
    await first;
    expect(shows()).toBe(false);
    // A question of an unsupported kind is withdrawn under its `rawKind`, here "vote", and not as
    // "unsupported".
    expect(cancelCommunication.mock.calls).toEqual([
        ['s1', 'q1', 'form'],
        ['s1', 'q2', 'vote'],
    ]);
    expect(logged.mock.calls).toEqual([['Failed to dismiss an agent question:', 'gone']]);
    void send();
    expect(sent.map(({ text }) => text)).toEqual(['first', 'second']);
});

// The results are functions, so that the rejected promise is created inside its test. Made in the
// table, it would be rejected before anything handles it.
it.each([
    ['refused', () => false],
    ['broken', () => Promise.reject(new Error('No keys'))],
])('a send that is %s leaves text, pictures and questions, and can be tried again', async (_, result) => {
    vi.spyOn(console, 'error').mockImplementation(() => {});
    const { now, sent, send, removeImage, cancelCommunication } = prepare('go');
    const sending = send({ images, questions: [form] });
    sent[0]?.end(result());
    await sending;
    expect([now.composer?.getMessage(), removeImage.mock.calls, cancelCommunication.mock.calls]).toEqual([
        'go',
        [],
        [],
    ]);
    // A second entry shows that the failed send has released the session; otherwise this call
    // would be ignored like the one during a delivery.
    void send();
    expect(sent).toHaveLength(2);
});

// `end` is never called here, so `sending` can only settle because the picture was taken away.
// Adding the picture "c" meanwhile does not abort the signal.
it('a picture that is taken away ends the sending at once, and what is left can be sent', async () => {
    const { now, tray, sent, send } = prepare('Who is this?');
    tray.addImages(images);
    const sending = send({ images });
    tray.addImages([{ id: 'c' }] as ImagePickerItem[]);
    expect(sent[0]?.options.signal?.aborted).toBe(false);
    tray.removeImage('a');
    await sending;
    expect([sent[0]?.options.signal?.aborted, now.composer?.getMessage()]).toEqual([true, 'Who is this?']);
    // The tray now holds "b" and "c", and the text is still in the field, so the new message
    // carries what is left.
    void send({ images: tray.getImages() });
    expect(sent[1]?.options.attachments?.map(({ id }) => id)).toEqual(['b', 'c']);
});
