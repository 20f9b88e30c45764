/*
 * Drives the messages slice through a store made anew for each test, and looks at the transcript
 * entry of session s1 after each step. Records come from small builders that number them, so a
 * record built later is also newer. Several tests compare object identity or count the listener's
 * calls, because the slice promises to leave alone what did not change.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { NormalizedBlock, NormalizedMessage } from '../../transcript/messageTypes';
import * as persistence from '../persistence';
import { createStorage } from '../storage';
import { sampleKezMetadata, sampleSession } from '../testing/sampleRecords';

let storage: ReturnType<typeof createStorage>;
/**
 * Read anew at each use, because a state object kept from before a change would still show the old
 * values.
 */
const state = () => storage.getState();
const entry = () => state().sessionMessages.s1;

/**
 * Never set back between tests. The first record is created at 1000, the second at 2000, and so
 * on, which gives each its own id and a clear order.
 */
let records = 0;
function agent(...content: NormalizedBlock[]): NormalizedMessage {
    const id = `record-${++records}`;
    return { id, localId: null, createdAt: records * 1000, isSidechain: false, role: 'agent', content };
}

function user(text: string, localId: string): NormalizedMessage {
    const id = `record-${++records}`;
    const content = { type: 'text' as const, text };
    return { id, localId, createdAt: records * 1000, isSidechain: false, role: 'user', content };
}

const origin = { uuid: 'u', parentUUID: null };
const say = (text: string): NormalizedBlock => ({ ...origin, type: 'text', text });
const call = (id: string, name: string): NormalizedBlock => {
    return { ...origin, type: 'tool-call', id, name, input: {}, description: null };
};

// Persistence is cleared before the store is made, so that nothing an earlier test saved can reach
// the new one.
beforeEach(() => {
    persistence.clearPersistence();
    storage = createStorage();
});

describe('messages', () => {
    it('show newest first and tell what they changed', () => {
        state().applySessions([sampleSession()]);
        const first = state().applyMessages('s1', [agent(say('one')), agent(say('two'))]);
        expect(entry()).toMatchObject({ isLoaded: true, messages: [{ text: 'two' }, { text: 'one' }] });
        // Both sides are sorted, so the order of the changed ids does not matter here.
        expect([...first.changed].sort()).toEqual(
            entry()!
                .messages.map(({ id }) => id)
                .sort(),
        );
        expect(first).toMatchObject({ hasReadyEvent: false, settledMessageIds: [] });

        // Keeps the object itself. After a third message it has moved to index 1, but it must be
        // the same object in the list and in the map.
        const [two] = entry()!.messages;
        const ready: NormalizedMessage = { ...agent(), role: 'event', content: { type: 'ready' } };
        expect(state().applyMessages('s1', [ready]).hasReadyEvent).toBe(true);
        state().applyMessages('s1', [agent(say('three'))]);
        expect(entry()!.messages[1]).toBe(two);
        expect(entry()!.messagesMap.get(two!.id)).toBe(two);
    });

    it('bring usage and todos into the session, where a refresh leaves them', () => {
        const usage = { input_tokens: 5, output_tokens: 1 };
        const todos = [{ content: 'test', status: 'pending' }];
        const result: NormalizedBlock = {
            ...origin,
            type: 'tool-result',
            tool_use_id: 't1',
            content: { newTodos: todos },
            is_error: false,
        };
        state().applySessions([sampleSession()]);
        state().applyMessages('s1', [{ ...agent(call('t1', 'TodoWrite')), usage } as NormalizedMessage, agent(result)]);
        const expected = { todos, latestUsage: { inputTokens: 5 } };
        expect(state().sessions.s1).toMatchObject(expected);
        state().applySessions([sampleSession({ activeAt: 9 })]);
        expect(state().sessions.s1).toMatchObject(expected);
    });

    it('of the user wait for the agent where it confirms them', () => {
        const capabilities = { messageReceipts: true } as never;
        state().applySessions([sampleSession({ metadata: sampleKezMetadata({ capabilities }) })]);
        const question = user('hello', 'l1');
        // Before the relay has answered, the message goes by its local id.
        state().applyMessages('s1', [{ ...question, id: 'l1' }]);
        // This record is newer than the question, yet the question stays on top as long as it is
        // pending.
        state().applyMessages('s1', [agent(say('busy'))]);
        expect(entry()!.messages).toMatchObject([{ text: 'hello', pending: true }, { text: 'busy' }]);

        // The receipt names the message by its server id m1, so the pair has to be known first for
        // the receipt to reach l1.
        state().applyUserMessageServerIds('s1', [{ localId: 'l1', serverId: 'm1' }]);
        const receipt: NormalizedMessage = {
            ...agent(),
            role: 'event',
            content: { type: 'user-message-accepted', ref: 'm1' },
        };
        expect(state().applyMessages('s1', [receipt]).settledMessageIds).toHaveLength(1);
        expect(entry()!.messages[0]).not.toMatchObject({ pending: true });
    });
});

// Covers both ways in: the agent state is there before the entry is made, and it changes while the
// entry is held.
it('a permission request shows as soon as the agent state tells of it', () => {
    const asking = (version: number, id: string) =>
        sampleSession({
            agentStateVersion: version,
            agentState: { requests: { [id]: { tool: 'Bash', createdAt: 1 } } },
        });
    const shown = () => entry()?.messages.map((message) => message.kind === 'tool-call' && message.tool.permission?.id);
    state().applySessions([asking(1, 'r1')]);
    // No entry exists until this call, which builds one from the agent state alone.
    state().applyMessagesLoaded('s1');
    expect(shown()).toEqual(['r1']);
    state().applySessions([asking(2, 'r2')]);
    // The agent has forgotten the first one.
    expect(shown()?.sort()).toEqual(['r2', undefined]);
    // The version is still 2, so this state is not taken as news and r3 adds no message.
    state().applySessions([asking(2, 'r3')]);
    expect(shown()).toHaveLength(2);
});

it('an answered request from before the loaded messages waits for their page, or for the news that there is none', () => {
    // Created at 0.5, before any record the builders make, as those start at 1000.
    const answered = { tool: 'Bash', createdAt: 0.5, completedAt: 0.6, status: 'approved' as const };
    const shown = () => entry()?.messages.map(({ kind }) => kind);
    state().applySessions([
        sampleSession({ agentStateVersion: 1, agentState: { completedRequests: { r1: answered } } }),
    ]);
    // An older page may still bring the call that this request belongs to, so the request is held
    // back.
    state().applyMessages('s1', [agent(say('newest page'))]);
    expect(shown()).toEqual(['agent-text']);
    state().applyOlderMessagesPagination('s1', { hasMore: true });
    expect(shown()).toEqual(['agent-text']);
    // With no older page to come, the request gets a message of its own. It is the oldest, so it
    // is last.
    state().applyOlderMessagesPagination('s1', { hasMore: false });
    expect(shown()).toEqual(['agent-text', 'tool-call']);
});

// The first three calls find no entry or bring no pairs, so they must not make an entry or wake a
// listener.
it('the entry of a transcript changes only when there is something to tell', () => {
    const listener = vi.fn();
    storage.subscribe(listener);
    state().applyOlderMessagesLoading('s1', true);
    state().applyOlderMessagesPagination('s1', { hasMore: true });
    state().applyUserMessageServerIds('s1', []);
    expect(listener).not.toHaveBeenCalled();

    // Pairs may come before any message. They make an entry, but do not mark it as loaded.
    state().applyUserMessageServerIds('s1', [{ localId: 'l1', serverId: 'm1' }]);
    expect(entry()).toMatchObject({ isLoaded: false, messages: [] });
    state().applyMessagesLoaded('s1');
    state().applyOlderMessagesPagination('s1', { hasMore: true });
    state().applyOlderMessagesLoading('s1', true);
    expect(entry()).toMatchObject({ isLoaded: true, hasMoreOlder: true, isLoadingOlder: true });
    // One call each for the pairs, the end of the load, the pagination and the loading flag.
    expect(listener).toHaveBeenCalledTimes(4);

    // The first two repeat what is held, and the pair for l2 matches no message, so the count
    // stays at four.
    state().applyMessagesLoaded('s1');
    state().applyOlderMessagesLoading('s1', true);
    state().applyUserMessageServerIds('s1', [{ localId: 'l2', serverId: 'm2' }]);
    expect(listener).toHaveBeenCalledTimes(4);
});

it('a call counts as changing files unless its tool is known not to', () => {
    // There is no entry for the session yet, so the call is unknown and counts as changing files.
    expect(state().isMutableToolCall('s1', 't1')).toBe(true);
    state().applyMessages('s1', [agent(call('t1', 'Read'), call('t2', 'Edit'), call('t3', 'mcp__other'))]);
    // Only t1 is known to read. The tool of t3 is not a known one, and t4 is not a known call.
    expect(['t1', 't2', 't3', 't4'].map((id) => state().isMutableToolCall('s1', id))).toEqual([
        false,
        true,
        true,
        true,
    ]);
});
