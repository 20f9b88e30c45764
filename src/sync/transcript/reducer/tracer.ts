import { fieldsOf } from '@/utils/values/fields';
import { isLaunchReceipt } from '../launchReceipt';
import type { NormalizedMessage } from '../messageTypes';

/**
 * Finds out which records are part of a sub-agent's work. It depends on the agent what such a record refers to:
 * - the sub-agent's id, which stands in the entry that holds the prompt, and in the result of a call that has started a
 *   sub-agent in the background,
 * - the entry before the record, or
 * - the tool call that started the sub-agent.
 *
 * Pages arrive newest first, so a record may arrive before the entry that it refers to, and then waits for that entry.
 * A record whose tool call is missing does not wait: it is returned at once, and once more when the call is known.
 */

export type TracedMessage = NormalizedMessage & {
    /** The time by the relay's clock: the transcript is in this order. */
    createdAt: number;
    /** The time by the clock of the agent's computer, if the record tells it. */
    writtenAt?: number;
    /** Where the record stands among those of the same moment. */
    order: number;
    /**
     * The id of the piece of work that the record belongs to: that of its first entry, or of the tool call that started
     * it.
     */
    sidechainId?: string;
};

type Waiting = Map<string, TracedMessage[]>;

export interface TracerState {
    seenIds: Set<string>;
    /** The place of the newest record so far; the next one without a number stands behind it. */
    lastOrder: number;
    /**
     * Tool calls and first entries, with which pieces of work begin, by the ids that a sub-agent's records use for
     * them.
     */
    origins: Map<string, { id: string; order: number }[]>;
    /**
     * The piece of work of each entry that was returned, by the entry's uuid. Undefined for entries of the main
     * transcript.
     */
    sidechainByUuid: Map<string, string | undefined>;
    /** The prompts that tool calls have given to their sub-agents. */
    prompts: Set<string>;
    waiting: Waiting;
    /** Records that were returned without their tool call, by the id that they use for the call. */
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
 * Returns the records that are ready. Those that had waited for one of the new records come first. Each record is
 * returned once; only one that was returned without its tool call is returned again when the call is known.
 */
export function traceMessages(state: TracerState, records: readonly NormalizedMessage[]): TracedMessage[] {
    const ready: TracedMessage[] = [];
    const keys = new Set<string>();
    for (const record of records) {
        if (state.seenIds.has(record.id)) continue;
        state.seenIds.add(record.id);
        const traced: TracedMessage = { ...record, order: record.seq ?? state.lastOrder + 1 };
        if (record.storedAt !== undefined) {
            traced.createdAt = record.storedAt;
            traced.writtenAt = record.createdAt;
        }
        state.lastOrder = Math.max(state.lastOrder, traced.order);
        trace(state, traced, ready);
        registerOrigins(state, traced, keys);
    }
    // A waiting record belongs to the last origin before it, which is known only after the whole batch was read.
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
        // The sub-agent's id is enough to find the work, so an entry that is missing or cannot be decrypted costs only
        // itself.
        const sidechainId = first.type === 'sidechain' ? first.uuid : findOrigin(state, agentId, record);
        if (sidechainId) comeOut(state, sidechainId, record, ready);
        else wait(state.waiting, agentId, record);
        return;
    }
    if (first.type === 'sidechain') {
        // A message to a sub-agent during its work is not the prompt of a call, and belongs to the work that is under
        // way.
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
        // Nothing tells whose work this is, so the record stands in the main transcript, with all that follow it.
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
        if (block.type === 'tool-result' && isLaunchReceipt(block.content)) {
            register(fieldsOf(block.content).agentId, block.tool_use_id);
        }
        if (block.type !== 'tool-call') continue;
        const { prompt } = fieldsOf(block.input);
        if (typeof prompt === 'string') state.prompts.add(prompt);
        for (const key of new Set([block.id, fieldsOf(block.input).sessionSubagent])) register(key, block.id);
    }
}

/** A sub-agent can be called again under the same id. A record belongs to the last call before it. */
function findOrigin(state: TracerState, key: string, record: TracedMessage): string | undefined {
    return lastBefore(state.origins.get(key), record)?.id;
}

/**
 * The last item that stands before the given place. Of several items in one place, this is the one that was added last.
 */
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

/**
 * Adds the record to those that are ready, followed by all the records that have waited for it, one after the other.
 */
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
