import { fieldsOf } from '@/utils/values/fields';
import type { NormalizedMessage } from '../messageTypes';

/**
 * Finds out which records are the work of sub-agents. Such a record names its sub-agent, whose work begins with an entry
 * that tells the prompt; or, of older agents, the entry before it; or the tool call that started the sub-agent. Pages
 * arrive newest first, so what it refers to may come later: a record waits for an entry, but comes out at once without
 * its call, and once more when the call is known.
 */

export type TracedMessage = NormalizedMessage & {
    /** Where the record stands among those of the same moment. */
    order: number;
    /** The piece of work that the record belongs to: its first entry, or the tool call that started it. */
    sidechainId?: string;
};

type Waiting = Map<string, TracedMessage[]>;

export interface TracerState {
    seenIds: Set<string>;
    /** The place of the newest record so far; the next one without a number stands behind it. */
    lastOrder: number;
    /** Tool calls, and entries with which work begins, by the names that a sub-agent's records know them by. */
    origins: Map<string, { id: string; order: number }[]>;
    /** By the name of each entry that has come out. Those of the main transcript are part of no such work. */
    sidechainByUuid: Map<string, string | undefined>;
    /** What calls have told their sub-agents. */
    prompts: Set<string>;
    waiting: Waiting;
    /** Came out without their call, which goes by this name. */
    strays: Waiting;
}

export function createTracer(): TracerState {
    return {
        seenIds: new Set(),
        lastOrder: 0,
        origins: new Map(),
        sidechainByUuid: new Map(),
        prompts: new Set(),
        waiting: new Map(),
        strays: new Map(),
    };
}

/**
 * The records that are ready, those that had waited for one of the new calls first. A record comes out once; only one
 * that came out without its call comes a second time, then with it.
 */
export function traceMessages(state: TracerState, records: readonly NormalizedMessage[]): TracedMessage[] {
    const ready: TracedMessage[] = [];
    const keys = new Set<string>();
    for (const record of records) {
        if (state.seenIds.has(record.id)) continue;
        state.seenIds.add(record.id);
        const traced = { ...record, order: record.seq ?? state.lastOrder + 1 };
        state.lastOrder = Math.max(state.lastOrder, traced.order);
        trace(state, traced, ready);
        registerOrigins(state, traced, keys);
    }
    // Only now is it known which origin in the batch is the last one before a waiting record.
    const released: TracedMessage[] = [];
    for (const key of keys) {
        release(state, state.waiting, key, released);
        release(state, state.strays, key, released);
    }
    return [...released, ...ready];
}

const UUID = /^[0-9a-f]{8}-[0-9a-f]{4}-[1-5][0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/i;

function trace(state: TracerState, record: TracedMessage, ready: TracedMessage[]): void {
    const first = record.role === 'agent' ? record.content[0] : undefined;
    if (!record.isSidechain || !first) {
        comeOut(state, undefined, record, ready);
        return;
    }
    const { agentId } = record;
    const parent = first.parentUUID;
    if (agentId) {
        // By its name alone, so that an entry which was never stored, or cannot be opened, costs only itself.
        const sidechainId = first.type === 'sidechain' ? first.uuid : findOrigin(state, agentId, record);
        if (sidechainId) comeOut(state, sidechainId, record, ready);
        else wait(state.waiting, agentId, record);
        return;
    }
    if (first.type === 'sidechain') {
        // Words to a sub-agent at work are no call's prompt, and belong to what it does already.
        const isAtWork = parent && !state.prompts.has(first.prompt) && state.sidechainByUuid.has(parent);
        comeOut(state, isAtWork ? state.sidechainByUuid.get(parent) : first.uuid, record, ready);
        return;
    }
    const sidechainId = parent && (state.sidechainByUuid.get(parent) ?? findOrigin(state, parent, record));
    if (sidechainId) {
        comeOut(state, sidechainId, record, ready);
    } else if (parent && UUID.test(parent) && !state.sidechainByUuid.has(parent)) {
        wait(state.waiting, parent, record);
    } else {
        // Nothing tells whose work it is, so it stands in the main transcript with all that follows it.
        comeOut(state, undefined, record, ready);
        if (parent && !UUID.test(parent)) wait(state.strays, parent, record);
    }
}

function wait(waiting: Waiting, name: string, record: TracedMessage): void {
    const others = waiting.get(name);
    if (others) others.push(record);
    else waiting.set(name, [record]);
}

function registerOrigins(state: TracerState, record: TracedMessage, keys: Set<string>): void {
    if (record.role !== 'agent') return;
    const { order, agentId } = record;
    const register = (key: unknown, id: string) => {
        if (typeof key !== 'string' || !key) return;
        state.origins.set(key, [...(state.origins.get(key) ?? []), { id, order }]);
        keys.add(key);
    };
    for (const block of record.content) {
        if (block.type === 'sidechain') register(agentId, block.uuid);
        if (block.type !== 'tool-call') continue;
        const { prompt } = fieldsOf(block.input);
        if (typeof prompt === 'string') state.prompts.add(prompt);
        for (const key of new Set([block.id, fieldsOf(block.input).sessionSubagent])) register(key, block.id);
    }
}

/** A sub-agent can be called again under the same name; its work belongs to the last origin before it. */
function findOrigin(state: TracerState, key: string, record: TracedMessage): string | undefined {
    return lastBefore(state.origins.get(key), record)?.id;
}

/** Of several in the same place the one that came last. */
export function lastBefore<Item extends { order: number }>(
    items: readonly Item[] | undefined,
    { order }: { order: number },
): Item | undefined {
    let last: Item | undefined;
    for (const item of items ?? []) {
        if (item.order < order && item.order >= (last?.order ?? 0)) last = item;
    }
    return last;
}

/** The record comes out, and with it, entry by entry, all that waited for it. */
function comeOut(
    state: TracerState,
    sidechainId: string | undefined,
    record: TracedMessage,
    ready: TracedMessage[],
): void {
    // Not recursive: a long piece of work is a chain of thousands, each entry waiting for the one before.
    const next = [record];
    for (let entry = next.pop(); entry; entry = next.pop()) {
        ready.push(sidechainId === undefined ? entry : { ...entry, sidechainId });
        const uuid = entry.role === 'agent' ? entry.content[0]?.uuid : entry.claudeUuid;
        if (!uuid) continue;
        state.sidechainByUuid.set(uuid, sidechainId);
        const followers = state.waiting.get(uuid) ?? [];
        state.waiting.delete(uuid);
        for (const follower of followers.reverse()) next.push(follower);
    }
}

function release(state: TracerState, waiting: Waiting, key: string, released: TracedMessage[]): void {
    const records = waiting.get(key);
    if (!records) return;
    waiting.delete(key);
    for (const record of records) {
        const sidechainId = findOrigin(state, key, record);
        if (sidechainId) comeOut(state, sidechainId, record, released);
        else wait(waiting, key, record);
    }
}
