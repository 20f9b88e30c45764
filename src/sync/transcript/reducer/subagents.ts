import { fieldsOf } from '@/utils/values/fields';
import { lastBefore, type TracedMessage } from './tracer';

/**
 * Which tool call started which piece of work, where only the prompt tells. Both may be seen in any order, and a prompt
 * may be used again, so everything with the same prompt is matched anew when one more turns up.
 */
export interface SubagentState {
    byPrompt: Map<string, { calls: Member[]; sidechains: Piece[] }>;
    /** All pieces of the work of one sub-agent, where its records name it. */
    byAgent: Map<string, Piece[]>;
    callOf: Map<string, string>;
    sidechainsOf: Map<string, string[]>;
}

interface Member {
    id: string;
    order: number;
}

interface Piece extends Member {
    agentId?: string;
    /** The call with its prompt. */
    callId?: string;
}

export function createSubagents(): SubagentState {
    return { byPrompt: new Map(), byAgent: new Map(), callOf: new Map(), sidechainsOf: new Map() };
}

/** Gives the calls that have won or lost a piece of work. */
export function matchSubagents(state: SubagentState, records: readonly TracedMessage[]): Set<string> {
    const prompts = new Set<string>();
    const register = <Kind extends 'calls' | 'sidechains'>(kind: Kind, prompt: string, member: Piece): boolean => {
        const members = state.byPrompt.get(prompt) ?? { calls: [], sidechains: [] };
        // Some records come a second time, and some calls are told of twice.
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
            if (block.type !== 'tool-call' || !(block.name === 'Task' || block.name === 'Agent')) continue;
            const { prompt } = fieldsOf(block.input);
            if (typeof prompt === 'string' && prompt) register('calls', prompt, { id: block.id, order });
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
        const call = lastBefore(calls, piece);
        if (call) free.delete(call);
        piece.callId = call?.id;
    }
    for (const piece of sidechains) {
        if (piece.callId !== undefined) continue;
        // Work can be stored before its call: that is then one without any.
        const [next] = free;
        if (next) free.delete(next);
        piece.callId = next?.id;
    }
    return sidechains;
}

/** What an agent is told while it works begins a piece without a call, which goes on with the work before it. */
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
