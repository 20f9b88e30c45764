import type { AgentState } from '@/wire/storageTypes';
import type { Message, NormalizedMessage, ReducerOptions, ReducerResult, UserMessageServerId } from '../messageTypes';
import type { ReducerState } from './state';

export { createReducer, type ReducerState } from './state';

/** Folds new records, or only a new agent state, into the transcript that `state` holds. */
export function reducer(
    _state: ReducerState,
    _records: readonly NormalizedMessage[],
    _agentState?: AgentState | null,
    _options?: ReducerOptions,
): ReducerResult {
    throw new Error('The reducer is being written');
}

/** Joins the relay's ids to messages that this app sent; gives back the messages that changed by it. */
export function registerUserMessageServerIds(_state: ReducerState, _pairs: readonly UserMessageServerId[]): Message[] {
    throw new Error('The reducer is being written');
}
