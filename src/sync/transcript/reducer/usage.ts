import { fieldsOf } from '@/utils/values/fields';
import { TodoItemsSchema } from '@/wire/agentState';
import type { TokenUsage } from '../messageTypes';
import { inReadingOrder, type Placed } from './entries';
import type { ReducerState } from './state';

/**
 * The latest figures of a session. Older history loads later than newer, so what counts is where a record stands in the
 * transcript.
 */

const isNewer = (place: Placed, held: Placed | undefined) => !held || inReadingOrder(place, held) > 0;

function isNewerUsage({ latestUsage, latestUsageOrder }: ReducerState, createdAt: number, order: number): boolean {
    const held = latestUsage && { createdAt: latestUsage.timestamp, order: latestUsageOrder };
    return isNewer({ createdAt, order }, held);
}

/** `order` tells records of the same moment apart. */
export function processUsageData(state: ReducerState, usage: TokenUsage, timestamp: number, order = 0): void {
    if (!isNewerUsage(state, timestamp, order)) return;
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
    state.latestUsageOrder = order;
}

/** Called when the agent's context was emptied. Figures from after that moment stay. */
export function resetUsage(state: ReducerState, { createdAt, order }: Placed): void {
    if (!isNewerUsage(state, createdAt, order)) return;
    state.latestUsage = {
        inputTokens: 0,
        outputTokens: 0,
        cacheCreation: 0,
        cacheRead: 0,
        contextSize: 0,
        timestamp: createdAt,
    };
    state.latestUsageOrder = order;
}

/** Takes over the list that the todo tool answered with, if it is one. */
export function processTodoResult(state: ReducerState, result: unknown, { createdAt, order }: Placed): void {
    if (!isNewer({ createdAt, order }, state.latestTodos)) return;
    const todos = TodoItemsSchema.safeParse(fieldsOf(result).newTodos);
    if (todos.success) state.latestTodos = { todos: todos.data, createdAt, order };
}

export function resetTodos(state: ReducerState, { createdAt, order }: Placed): void {
    if (isNewer({ createdAt, order }, state.latestTodos)) state.latestTodos = { todos: [], createdAt, order };
}
