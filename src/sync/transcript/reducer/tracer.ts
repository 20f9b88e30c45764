import type { NormalizedMessage } from '../messageTypes';

/**
 * Finds out which records are the work of a sub-agent, and which tool call started it. Pages arrive newest first, so a
 * sub-agent's records may well come before that call. Those that build on an entry not seen yet wait for it; the others
 * come out at once, and once more when their call is known.
 */

export type TracedMessage = NormalizedMessage & {
    /** Where the record stands among those of the same moment. */
    order: number;
    /** The tool call that started the sub-agent whose work this is. */
    sidechainId?: string;
};

interface StartedCall {
    callId: string;
    seq: number | undefined;
    /** A sub-agent has begun with this call's prompt. */
    taken: boolean;
}

type Waiting = Map<string, TracedMessage[]>;

export interface TracerState {
    seenIds: Set<string>;
    /** The place of the newest record so far; the next one without a number stands behind it. */
    lastOrder: number;
    /** Tool calls by the names that a sub-agent's records know them by, oldest first. */
    callsByKey: Map<string, StartedCall[]>;
    callsByPrompt: Map<string, StartedCall[]>;
    /** Entries of sub-agents to the calls that started them. */
    ownerByUuid: Map<string, string>;
    waitingForEntry: Waiting;
    waitingForPrompt: Waiting;
    /** Came out without their call, which goes by this name. */
    strays: Waiting;
}

export function createTracer(): TracerState {
    return {
        seenIds: new Set(),
        lastOrder: 0,
        callsByKey: new Map(),
        callsByPrompt: new Map(),
        ownerByUuid: new Map(),
        waitingForEntry: new Map(),
        waitingForPrompt: new Map(),
        strays: new Map(),
    };
}

/**
 * The records that are ready, those that had waited first. A record comes out once; only a sub-agent's record that came
 * out without its call comes a second time, then with it.
 */
export function traceMessages(state: TracerState, records: readonly NormalizedMessage[]): TracedMessage[] {
    const ready: TracedMessage[] = [];
    const names = { keys: new Set<string>(), prompts: new Set<string>() };
    for (const record of records) {
        if (state.seenIds.has(record.id)) continue;
        state.seenIds.add(record.id);
        const order = record.seq ?? state.lastOrder + 1;
        state.lastOrder = Math.max(state.lastOrder, order);
        trace(state, { ...record, order }, ready, names.prompts);
        registerCalls(state, record, names);
    }
    // Only now is it known which call of the batch is the last one before a waiting record.
    const released: TracedMessage[] = [];
    for (const key of names.keys) {
        releaseReferring(state, state.waitingForEntry, key, released);
        releaseReferring(state, state.strays, key, released);
    }
    for (const prompt of names.prompts) releasePrompted(state, prompt, released);
    if (released.length === 0) return ready;
    const found = new Set(released.map(({ id }) => id));
    return [...released, ...ready.filter(({ id }) => !found.has(id))];
}

function trace(state: TracerState, record: TracedMessage, ready: TracedMessage[], prompts: Set<string>): void {
    const first = record.role === 'agent' ? record.content[0] : undefined;
    if (!record.isSidechain || !first) {
        ready.push(record);
    } else if (first.type === 'sidechain') {
        const call = latestCallBefore(state.callsByPrompt.get(first.prompt), record);
        if (call) {
            startWith(state, call, record, ready);
        } else {
            wait(state.waitingForPrompt, first.prompt, record);
            prompts.add(first.prompt);
        }
    } else if (!first.parentUUID) {
        ready.push(record);
    } else {
        const parent = first.parentUUID;
        const owner = state.ownerByUuid.get(parent) ?? latestCallBefore(state.callsByKey.get(parent), record)?.callId;
        if (owner !== undefined) {
            comeOut(state, owner, record, ready);
        } else if (UUID.test(parent)) {
            wait(state.waitingForEntry, parent, record);
        } else {
            ready.push(record);
            wait(state.strays, parent, record);
        }
    }
}

const UUID = /^[0-9a-f]{8}-[0-9a-f]{4}-[1-5][0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/i;

function wait(waiting: Waiting, name: string, record: TracedMessage): void {
    const others = waiting.get(name);
    if (others) others.push(record);
    else waiting.set(name, [record]);
}

// --- The calls that may have started a sub-agent

function registerCalls(
    state: TracerState,
    record: NormalizedMessage,
    names: { keys: Set<string>; prompts: Set<string> },
): void {
    if (record.role !== 'agent') return;
    for (const block of record.content) {
        if (block.type !== 'tool-call') continue;
        const call: StartedCall = { callId: block.id, seq: record.seq, taken: false };
        const input: { sessionSubagent?: unknown; prompt?: unknown } =
            typeof block.input === 'object' && block.input !== null ? block.input : {};
        for (const key of new Set([block.id, input.sessionSubagent])) {
            if (typeof key !== 'string' || !key) continue;
            addCall(state.callsByKey, key, call);
            names.keys.add(key);
        }
        if ((block.name === 'Task' || block.name === 'Agent') && typeof input.prompt === 'string' && input.prompt) {
            addCall(state.callsByPrompt, input.prompt, call);
            names.prompts.add(input.prompt);
        }
    }
}

function addCall(calls: Map<string, StartedCall[]>, name: string, call: StartedCall): void {
    const known = calls.get(name) ?? [];
    const newer = known.findIndex(({ seq }) => seq !== undefined && call.seq !== undefined && seq > call.seq);
    known.splice(newer < 0 ? known.length : newer, 0, call);
    calls.set(name, known);
}

/** Where records have no numbers, the last call that arrived. */
function latestCallBefore(calls: StartedCall[] | undefined, record: TracedMessage): StartedCall | undefined {
    return calls?.findLast(({ seq }) => seq === undefined || record.seq === undefined || seq < record.seq);
}

// --- Records that have found their call

/** The record comes out, and with it, entry by entry, all that waited for it. */
function comeOut(state: TracerState, owner: string, record: TracedMessage, ready: TracedMessage[]): void {
    // Not recursive: a long piece of work is a chain of thousands, each entry waiting for the one before.
    const next = [record];
    for (let entry = next.pop(); entry; entry = next.pop()) {
        ready.push({ ...entry, sidechainId: owner });
        const uuid = entry.role === 'agent' ? entry.content[0]?.uuid : undefined;
        if (!uuid) continue;
        state.ownerByUuid.set(uuid, owner);
        const waiting = state.waitingForEntry.get(uuid);
        state.waitingForEntry.delete(uuid);
        for (const follower of waiting?.reverse() ?? []) next.push(follower);
    }
}

function startWith(state: TracerState, call: StartedCall, record: TracedMessage, ready: TracedMessage[]): void {
    call.taken = true;
    comeOut(state, call.callId, record, ready);
}

function releaseReferring(state: TracerState, waiting: Waiting, key: string, released: TracedMessage[]): void {
    const records = waiting.get(key);
    if (!records) return;
    waiting.delete(key);
    for (const record of records) {
        const call = latestCallBefore(state.callsByKey.get(key), record);
        if (call) comeOut(state, call.callId, record, released);
        else wait(waiting, key, record);
    }
}

function releasePrompted(state: TracerState, prompt: string, released: TracedMessage[]): void {
    const calls = state.callsByPrompt.get(prompt);
    const records = state.waitingForPrompt.get(prompt);
    if (!calls || !records) return;
    state.waitingForPrompt.delete(prompt);
    const early = records.filter((record) => {
        const call = latestCallBefore(calls, record);
        if (call) startWith(state, call, record, released);
        return !call;
    });
    // A sub-agent's first record can be stored before its call: that is then one without a sub-agent yet.
    for (const record of early) {
        const call = calls.find(({ taken }) => !taken);
        if (call) startWith(state, call, record, released);
        else wait(state.waitingForPrompt, prompt, record);
    }
}
