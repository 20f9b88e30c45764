import type { Message, TodoItem, ToolCall, ToolCallMessage } from '@/sync/transcript/messageTypes';
import { isHiddenToolCall } from '../words/knownTools';
import { PlanStepsSchema, TodoInputSchema, TodoResultSchema } from '../words/toolSchemas';

const SHOWN_CALLS = 3;

/** What a sub-agent has done, oldest first. */
export const getTaskCalls = (messages: readonly Message[]): ToolCallMessage[] =>
    messages.filter((message) => message.kind === 'tool-call').filter(({ tool }) => !isHiddenToolCall(tool));

/** The latest calls of a sub-agent, and how many came before them. */
export function getTaskProgress(messages: readonly Message[]): { latest: ToolCallMessage[]; earlier: number } {
    const calls = getTaskCalls(messages);
    return { latest: calls.slice(-SHOWN_CALLS), earlier: Math.max(0, calls.length - SHOWN_CALLS) };
}

/**
 * The result has the list as it is after the call, even if that is empty. Until there is a result, the input has it.
 */
export const getShownTodos = ({ input, result }: Pick<ToolCall, 'input' | 'result'>): TodoItem[] =>
    TodoResultSchema.safeParse(result).data?.newTodos ??
    TodoInputSchema.safeParse(input).data?.todos ??
    PlanStepsSchema.safeParse(input).data?.plan.map(({ step, status }) => ({ content: step, status })) ??
    [];
