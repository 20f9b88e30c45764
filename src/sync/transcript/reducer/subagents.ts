import { fieldsOf } from '@/utils/values/fields';
import { lastBefore, type TracedMessage } from './tracer';

/**
 * Which tool call started which piece of work, where only the prompt tells. Both may be seen in any order, and a prompt
 * may be used again, so everything with the same prompt is matched anew when one more turns up.
 */
export interface SubagentState {
    byPrompt: Map<string, { calls: Member[]; sidechains: Member[] }>;
    callOf: Map<string, string>;
    sidechainsOf: Map<string, string[]>;
}

interface Member {
    id: string;
    order: number;
}

export function createSubagents(): SubagentState {
    return { byPrompt: new Map(), callOf: new Map(), sidechainsOf: new Map() };
}

/** Gives the calls that have won or lost a piece of work. */
export function matchSubagents(state: SubagentState, records: readonly TracedMessage[]): Set<string> {
    const prompts = new Set<string>();
    const register = (kind: 'calls' | 'sidechains', prompt: unknown, id: string, order: number) => {
        if (typeof prompt !== 'string' || !prompt) return;
        const members = state.byPrompt.get(prompt) ?? { calls: [], sidechains: [] };
        // Some records come a second time, and some calls are told of twice.
        if (members[kind].some((member) => member.id === id)) return;
        members[kind].push({ id, order });
        state.byPrompt.set(prompt, members);
        prompts.add(prompt);
    };
    for (const { role, content, order } of records) {
        if (role !== 'agent') continue;
        for (const block of content) {
            if (block.type === 'sidechain') register('sidechains', block.prompt, block.uuid, order);
            if (block.type !== 'tool-call' || !(block.name === 'Task' || block.name === 'Agent')) continue;
            register('calls', fieldsOf(block.input).prompt, block.id, order);
        }
    }
    const changed = new Set<string>();
    for (const prompt of prompts) rematch(state, prompt, changed);
    return changed;
}

function rematch(state: SubagentState, prompt: string, changed: Set<string>): void {
    const { calls, sidechains } = state.byPrompt.get(prompt)!;
    const free = new Set(calls.sort(byOrder));
    const found = sidechains.sort(byOrder).map(({ id, order }) => {
        const call = lastBefore(calls, { order });
        if (call) free.delete(call);
        return { id, call };
    });
    for (const { id, call } of found) {
        // Work can be stored before its call: that is then one without any.
        const [next] = call ? [call] : free;
        if (next) free.delete(next);
        assign(state, id, next?.id, changed);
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
