/*
 * Runs the waiting chats against the actual stores, with only the engine's `sendMessage` replaced
 * by a mock. Text goes from a chat's queue to the session 'new', or back to the draft of 'anchor'
 * when the chat is retired, and the assertions read the drafts from the session store. Chats are
 * not removed between tests, so a test looks up its own by the id it got on opening.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import type { Metadata } from '@/wire/metadata';
import { type EngineAccess, provideEngine } from '../engineAccess';
import { storage } from '../storage/storage';
import { sampleSession } from '../storage/testing/sampleRecords';
import { enqueueStart, handOverPendingChat, newSessionLikeSession, retirePendingChat } from './pendingChatStart';
import { getPendingChat, openPendingChat, pendingChats, setPendingChatDraft, submitPendingChat } from './pendingChats';

const sendMessage = vi.fn<EngineAccess['sendMessage']>();
provideEngine({ sendMessage } as unknown as EngineAccess);
const draftOf = (id: string) => storage.getState().sessions[id]?.draft;

beforeEach(() => {
    // Drops the recorded calls and unused one-time results of the test before.
    sendMessage.mockReset();
    storage.getState().applySessions([sampleSession({ id: 'anchor' }), sampleSession({ id: 'new' })]);
    for (const id of ['anchor', 'new']) storage.getState().updateSessionDraft(id, null);
});

function chatWith(...queued: string[]): string {
    const { id } = openPendingChat('anchor', ['anchor']);
    for (const text of queued) submitPendingChat(id, text);
    return id;
}

it('sends in order until one fails, and keeps the rest, what came meanwhile and what is being typed', async () => {
    // The blank text never enters the queue, which becomes ' one ', 'two', 'three'. Trimming
    // happens only on sending.
    const id = chatWith(' one ', '  ', 'two', 'three');
    sendMessage.mockResolvedValueOnce(true).mockResolvedValueOnce(false);
    handOverPendingChat(id, 'new');
    // The hand-over is already waiting for the answer to 'one' here, so this and the next two
    // changes arrive in the middle of it.
    storage.getState().updateSessionDraft('new', 'typed in its session');
    submitPendingChat(id, 'four');
    setPendingChatDraft(id, 'fi');
    // Subscribed after the last change, so the first notification is the settling. Reading the
    // draft inside the listener shows that it was written before the session took the chat's
    // place.
    const draftWhenSettled = new Promise((resolve) => pendingChats.subscribe(() => resolve(draftOf('new'))));
    expect(await draftWhenSettled).toBe('two\n\nthree\n\nfour\n\nfi\n\ntyped in its session');
    expect(sendMessage.mock.calls.map(([, text]) => text)).toEqual(['one', 'two']);
    // A chat that has its session ignores this: nothing goes to the anchor.
    retirePendingChat(id);
    expect([getPendingChat(id)?.status, getPendingChat(id)?.sessionId, draftOf('anchor')]).toEqual([
        'starting',
        'new',
        null,
    ]);
});

it('gives the words of a failed chat back once, and takes no session after that', () => {
    storage.getState().updateSessionDraft('anchor', 'mine');
    const id = chatWith('one');
    setPendingChatDraft(id, 'two');
    retirePendingChat(id);
    // Finds the status 'failed' and returns no text, or 'one' and 'two' would stand in the draft
    // twice.
    retirePendingChat(id);
    handOverPendingChat(id, 'new');
    expect([draftOf('anchor'), getPendingChat(id)?.sessionId]).toEqual(['one\n\ntwo\n\nmine', null]);
    // Opening another chat removes the failed ones.
    chatWith();
    expect(getPendingChat(id)).toBeNull();
});

it('starts one after the other, also after a start that throws', async () => {
    const steps: string[] = [];
    enqueueStart(async () => {
        // Without the chain, this delay would let the second job finish first.
        await new Promise((resolve) => setTimeout(resolve, 10));
        steps.push('first');
        throw new Error('refused');
    });
    enqueueStart(async () => steps.push('second'));
    await expect.poll(() => steps).toEqual(['first', 'second']);
});

const kez = { client: { id: 'kez' }, project: { id: 'shop' } };
// The codex session has a project too, but only Kez metadata gives a target. Where both are known,
// the workspace goes before the project.
it.each([
    [
        { flavor: 'codex', project: { id: 'shop' } },
        { agentType: 'codex', modelMode: null, jorviAgentTarget: null },
    ],
    [{ flavor: 'unheard-of' }, { agentType: 'claude', selectedPath: '~/shop', input: '', attachments: [] }],
    [
        { ...kez, currentOperatingModeCode: 'auto' },
        { permissionMode: 'auto', jorviAgentTarget: { kind: 'project' } },
    ],
    [
        { ...kez, workspace: { id: 'fix' } },
        { agentType: 'kez', jorviAgentTarget: { kind: 'workspace', id: 'fix' } },
    ],
])('starts a chat like the session beside it: %j', (facts, request) => {
    const metadata = { path: '/home/ada/shop', homeDir: '/home/ada', host: 'desk', ...facts } as Metadata;
    expect(newSessionLikeSession(sampleSession({ metadata }))).toMatchObject(request);
});
