import { afterEach, expect, it, vi } from 'vitest';
import type { PendingCommunication } from '@/sync/agents/agentQuestions';
import type { ImagePickerItem, SendMessageOptions } from '@/sync/outgoing';
import { sampleKezMetadata, sampleSession } from '@/sync/storage/testing/sampleRecords';
import type { Session } from '@/wire/storageTypes';
import { type Composed, type ComposerHandle, createComposedSender } from './sendComposed';

afterEach(() => vi.restoreAllMocks());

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
    };
}

/** A view with a text in its field, and an engine that answers when the test says so. */
function prepare(text: string, session: Partial<Session> = {}) {
    const now = { shown: 's1' as string | null, composer: field(text), session: sampleSession(session) };
    const sent: { text: string; options: SendMessageOptions; end(result: boolean | Promise<boolean>): void }[] = [];
    const removeImage = vi.fn();
    const forgetDraft = vi.fn();
    const cancelCommunication = vi.fn(async (..._: string[]) => {});
    const sender = createComposedSender(
        { shownSessionId: () => now.shown, composer: () => now.composer, removeImage },
        {
            readSession: () => now.session,
            forgetDraft,
            cancelCommunication,
            sendMessage: (_, words, options) => new Promise((end) => sent.push({ text: words, options, end })),
        },
    );
    const send = (more: Partial<Composed> = {}) => sender({ sessionId: 's1', images: [], questions: [], ...more });
    return { now, sent, send, removeImage, forgetDraft, cancelCommunication };
}

type Now = ReturnType<typeof prepare>['now'];
const images = [{ id: 'a' }, { id: 'b' }] as ImagePickerItem[];
const form: PendingCommunication = { id: 'q1', createdAt: 1, kind: 'form', questions: [] };
const kez = { metadata: sampleKezMetadata(), draft: ' go ', draftUpdatedAt: 1 };
const stores = (draft: string | null) => (now: Now) => Object.assign(now.session, { draft, draftUpdatedAt: 2 });

it.each<[string, Partial<Session>, (now: Now) => unknown, string]>([
    ['nothing happens', {}, () => {}, ''],
    ['the user types on', {}, (now) => now.composer.setMessage(' go on'), ' go on'],
    ['another composer takes its place', {}, (now) => Object.assign(now, { composer: field(' go ') }), ' go '],
    ['the computer writes a draft', kez, stores('mine'), ' go '],
    ['the last keystroke is stored', { ...kez, draft: ' go' }, stores(' go '), ''],
    ['the engine clears the shared draft', kez, stores(null), ''],
    ['a draft on this device is stored', { draft: ' g' }, stores(' go'), ''],
])('while a message is queued %s', (_, session, meanwhile, left) => {
    const { now, sent, send, removeImage } = prepare(' go ', session);
    void send({ images });
    expect(sent).toMatchObject([
        { text: ' go ', options: { source: 'chat', attachments: images, awaitDelivery: false } },
    ]);
    expect(now.composer.getMessage()).toBe(' go ');
    meanwhile(now);
    sent[0]?.options.onAccepted?.();
    expect([now.composer.getMessage(), removeImage.mock.calls]).toEqual([left, [['a'], ['b']]]);
});

it.each([
    ['go', 1],
    ['go further', 0],
])('who has left with the draft "%s" finds only what was not sent', (draft, forgotten) => {
    const { now, sent, send, removeImage, forgetDraft } = prepare('go', { draft });
    void send({ images });
    now.shown = null;
    sent[0]?.options.onAccepted?.();
    expect([forgetDraft.mock.calls.length, now.composer.getMessage(), removeImage.mock.calls]).toEqual([
        forgotten,
        'go',
        [],
    ]);
});

it('sends blanks only with a picture', async () => {
    const { sent, send } = prepare(' \n');
    await send();
    expect(sent).toEqual([]);
    void send({ images });
    expect(sent).toHaveLength(1);
});

it('withdraws the open questions after delivery, and takes no second message until then', async () => {
    const logged = vi.spyOn(console, 'error').mockImplementation(() => {});
    const { now, sent, send, cancelCommunication } = prepare('first');
    cancelCommunication.mockRejectedValueOnce('gone');
    const first = send({
        questions: [form, { id: 'q2', createdAt: 2, kind: 'unsupported', rawKind: 'vote', title: null }],
    });
    sent[0]?.options.onAccepted?.();
    now.composer.setMessage('second');
    await send();
    expect([sent.length, sent[0]?.options.awaitDelivery, cancelCommunication.mock.calls]).toEqual([1, true, []]);

    sent[0]?.end(true);
    await first;
    expect(cancelCommunication.mock.calls).toEqual([
        ['s1', 'q1', 'form'],
        ['s1', 'q2', 'vote'],
    ]);
    expect(logged.mock.calls).toEqual([['Failed to dismiss an agent question:', 'gone']]);
    void send();
    expect(sent.map(({ text }) => text)).toEqual(['first', 'second']);
});

it.each([
    ['refused', () => false],
    ['broken', () => Promise.reject(new Error('No keys'))],
])('a send that is %s leaves text, pictures and questions, and can be tried again', async (_, result) => {
    vi.spyOn(console, 'error').mockImplementation(() => {});
    const { now, sent, send, removeImage, cancelCommunication } = prepare('go');
    const sending = send({ images, questions: [form] });
    sent[0]?.end(result());
    await sending;
    expect([now.composer.getMessage(), removeImage.mock.calls, cancelCommunication.mock.calls]).toEqual(['go', [], []]);
    void send();
    expect(sent).toHaveLength(2);
});
