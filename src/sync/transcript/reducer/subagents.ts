import { fieldsOf } from '@/utils/values/fields';
import { lastBefore, type TracedMessage } from './tracer';

/**
 * Which tool call started which piece of a sub-agent's work, if only the prompt connects them. They may arrive in any
 * order, and a prompt may be used several times. So all calls and pieces with the same prompt are matched anew when
 * another one arrives.
 */
export interface SubagentState {
    byPrompt: Map<string, { calls: Member[]; sidechains: Piece[] }>;
    /** All pieces of a sub-agent's work by the sub-agent's id, if its records contain one. */
    byAgent: Map<string, Piece[]>;
    promptOf: Map<string, string>;
    /** The sub-agent of each call whose result names it. */
    agentOf: Map<string, string>;
    callOf: Map<string, string>;
    sidechainsOf: Map<string, string[]>;
}

interface Member {
    id: string;
    order: number;
}

interface Piece extends Member {
    agentId?: string;
    /** The call with the same prompt. */
    callId?: string;
}

export function createSubagents(): SubagentState {
    return {
        byPrompt: new Map(),
        byAgent: new Map(),
        promptOf: new Map(),
        agentOf: new Map(),
        callOf: new Map(),
        sidechainsOf: new Map(),
    };
}

/** Returns the ids of the calls that have gained or lost a piece of work. */
export function matchSubagents(state: SubagentState, records: readonly TracedMessage[]): Set<string> {
    const prompts = new Set<string>();
    const register = <Kind extends 'calls' | 'sidechains'>(kind: Kind, prompt: string, member: Piece): boolean => {
        const members = state.byPrompt.get(prompt) ?? { calls: [], sidechains: [] };
        // Some records arrive twice, and some calls have two records.
        if (members[kind].some(({ id }) => id === member.id)) return false;
        members[kind].push(member);
        state.byPrompt.set(prompt, members);
        prompts.add(prompt);
        return true;
    };
    for (const record of records) {
        if (record.role !== 'agent') continue;
        const { order, agentId } = record;
        for (const block of record.content) {
            if (block.type === 'sidechain') {
                const piece = { id: block.uuid, order, agentId };
                if (register('sidechains', block.prompt, piece) && agentId) {
                    state.byAgent.set(agentId, [...(state.byAgent.get(agentId) ?? []), piece]);
                }
            }
            if (block.type === 'tool-result') {
                const { agentId: started } = fieldsOf(block.content);
                if (typeof started !== 'string' || !started) continue;
                state.agentOf.set(block.tool_use_id, started);
                const prompt = state.promptOf.get(block.tool_use_id);
                if (prompt && state.byPrompt.get(prompt)!.calls.length > 1) prompts.add(prompt);
            }
            if (block.type !== 'tool-call' || !(block.name === 'Task' || block.name === 'Agent')) continue;
            const { prompt } = fieldsOf(block.input);
            if (typeof prompt !== 'string' || !prompt) continue;
            register('calls', prompt, { id: block.id, order });
            state.promptOf.set(block.id, prompt);
        }
    }
    const changed = new Set<string>();
    const agents = new Set<string>();
    for (const prompt of prompts) {
        for (const piece of rematch(state, prompt)) {
            if (piece.agentId) agents.add(piece.agentId);
            else assign(state, piece.id, piece.callId, changed);
        }
    }
    for (const agentId of agents) assignAll(state, agentId, changed);
    return changed;
}

function rematch(state: SubagentState, prompt: string): Piece[] {
    const { calls, sidechains } = state.byPrompt.get(prompt)!;
    const free = new Set(calls.sort(byOrder));
    for (const piece of sidechains.sort(byOrder)) {
        const own = piece.agentId ? calls.filter(({ id }) => state.agentOf.get(id) === piece.agentId) : [];
        const call = lastBefore(own.length > 0 ? own : calls, piece);
        if (call) free.delete(call);
        piece.callId = call?.id;
    }
    for (const piece of sidechains) {
        if (piece.callId !== undefined) continue;
        // Work can be stored before its call. It then belongs to the first call that has no other work.
        const [next] = free;
        if (next) free.delete(next);
        piece.callId = next?.id;
    }
    return sidechains;
}

/**
 * Assigns all pieces of one sub-agent's work to calls. A message to the sub-agent during its work begins a piece
 * without a call of its own, which belongs to the call of the piece before it.
 */
function assignAll(state: SubagentState, agentId: string, changed: Set<string>): void {
    let callId: string | undefined;
    for (const piece of state.byAgent.get(agentId)!.sort(byOrder)) {
        callId = piece.callId ?? callId;
        assign(state, piece.id, callId, changed);
    }
}

function byOrder(left: Member, right: Member): number {
    return left.order - right.order;
}

function assign(state: SubagentState, sidechainId: string, callId: string | undefined, changed: Set<string>): void {
    const { callOf, sidechainsOf } = state;
    const before = callOf.get(sidechainId);
    if (before === callId) return;
    if (before !== undefined) {
        sidechainsOf.set(
            before,
            (sidechainsOf.get(before) ?? []).filter((id) => id !== sidechainId),
        );
        changed.add(before);
    }
    if (callId === undefined) {
        callOf.delete(sidechainId);
        return;
    }
    callOf.set(sidechainId, callId);
    sidechainsOf.set(callId, [...(sidechainsOf.get(callId) ?? []), sidechainId]);
    changed.add(callId);
}
