import type { TodoItem, UsageData } from '../messageTypes';

/** What the reducer keeps of one session between two calls. It changes in place; others only read it. */
export interface ReducerState {
    /** Tool calls of the main transcript, those known only from a permission request included. */
    toolIdToMessageId: Map<string, string>;
    latestTodos?: { todos: TodoItem[]; timestamp: number };
    latestUsage?: UsageData;
}

export function createReducer(): ReducerState {
    return { toolIdToMessageId: new Map() };
}
