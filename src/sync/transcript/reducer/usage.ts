import { fieldsOf } from '@/utils/values/fields';
import { TodoItemsSchema } from '@/wire/agentState';
import type { TokenUsage } from '../messageTypes';
import type { ReducerState } from './state';

/** The latest figures of a session. Older history loads later than newer, so only time decides what is the latest. */

export function processUsageData(state: ReducerState, usage: TokenUsage, timestamp: number): void {
    if (state.latestUsage && timestamp <= state.latestUsage.timestamp) return;
    const { input_tokens: inputTokens, output_tokens: outputTokens } = usage;
    const cacheCreation = usage.cache_creation_input_tokens ?? 0;
    const cacheRead = usage.cache_read_input_tokens ?? 0;
    const contextSize = inputTokens + cacheCreation + cacheRead;
    // A message from the harness itself reports no tokens at all, and says nothing about the context.
    if (contextSize === 0 && outputTokens === 0 && usage.context_window == null) return;
    const contextWindow = Math.trunc(usage.context_window ?? 0);
    state.latestUsage = {
        inputTokens,
        outputTokens,
        cacheCreation,
        cacheRead,
        contextSize,
        ...(Number.isFinite(contextWindow) && contextWindow > 0 && { contextWindow }),
        timestamp,
    };
}

/** Called when the agent's context was emptied. Figures from after that moment stay. */
export function resetUsage(state: ReducerState, timestamp: number): void {
    if (state.latestUsage && timestamp < state.latestUsage.timestamp) return;
    state.latestUsage = {
        inputTokens: 0,
        outputTokens: 0,
        cacheCreation: 0,
        cacheRead: 0,
        contextSize: 0,
        timestamp,
    };
}

/** Takes over the list that the todo tool answered with, if it is one. */
export function processTodoResult(state: ReducerState, result: unknown, timestamp: number): void {
    if (state.latestTodos && timestamp <= state.latestTodos.timestamp) return;
    const todos = TodoItemsSchema.safeParse(fieldsOf(result).newTodos);
    if (todos.success) state.latestTodos = { todos: todos.data, timestamp };
}

export function resetTodos(state: ReducerState, timestamp: number): void {
    if (state.latestTodos && timestamp < state.latestTodos.timestamp) return;
    state.latestTodos = { todos: [], timestamp };
}
