/*
 * Builds tool calls, and messages that wrap them, for tests, with fixed ids and times so that
 * results stay the same from run to run.
 */
import type { Message, ToolCall } from '@/sync/transcript/messageTypes';
import type { Metadata } from '@/wire/metadata';

export const metadata = { path: '/repo', host: 'laptop' } as Metadata;

export const asking = { state: 'running', permission: { id: 'request', status: 'pending' } } as const;

/**
 * `more` is spread last, so it overrides any default: `call('Skill', {}, asking)` is running, not
 * completed.
 */
export function call(name: string, input: unknown = {}, more: Partial<ToolCall> = {}): ToolCall {
    const times = { createdAt: 1, startedAt: null, completedAt: null };
    return { callId: 'call', name, input, state: 'completed', description: null, ...times, ...more };
}

export const callMessage = (tool: ToolCall): Message => ({
    kind: 'tool-call',
    id: tool.callId,
    localId: null,
    createdAt: 1,
    tool,
    children: [],
});
