import { fieldsOf } from '@/utils/values/fields';
import { TodoItemsSchema } from '@/wire/agentState';
import type { TokenUsage } from '../messageTypes';
import type { ReducerState } from './state';

/** The latest figures of a session. Older history loads later than newer, so only time decides what is the latest. */

export function processUsageData(state: ReducerState, usage: TokenUsage, timestamp: number): void {
    if (state.latestUsage && timestamp <= state.latestUsage.timestamp) return;
    const { input_tokens, output_tokens, cache_creation_input_tokens = 0, cache_read_input_tokens = 0 } = usage;
    const contextWindow = Math.trunc(usage.context_window ?? 0);
    state.latestUsage = {
        inputTokens: input_tokens,
        outputTokens: output_tokens,
        cacheCreation: cache_creation_input_tokens,
        cacheRead: cache_read_input_tokens,
        contextSize: input_tokens + cache_creation_input_tokens + cache_read_input_tokens,
        ...(Number.isFinite(contextWindow) && contextWindow > 0 && { contextWindow }),
        timestamp,
    };
}

/** The agent has forgotten what it had read. Says nothing about figures from after that moment. */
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
