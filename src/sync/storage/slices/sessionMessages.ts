import type { Session } from '../../records';
import type { Message } from '../../transcript/messageTypes';
import { createReducer, type ReducerState, reducer } from '../../transcript/reducer/reducer';
import { MessageIndex, type TranscriptList, updateTranscriptList } from './transcriptList';

/** What the store holds of one session's transcript. */
export interface SessionMessages extends TranscriptList {
    /** Changes in place, and only inside the store's actions. */
    reducerState: ReducerState;
    /** Messages were applied, or the first load ended without any. */
    isLoaded: boolean;
    /** The relay holds older messages. Absent until the newest page has come. */
    hasMoreOlder?: boolean;
    isLoadingOlder: boolean;
}

export function createSessionMessages(): SessionMessages {
    return {
        messages: [],
        messagesMap: MessageIndex.empty,
        reducerState: createReducer(),
        isLoaded: false,
        isLoadingOlder: false,
    };
}

/**
 * Whether the agent has yet to take something that its user wrote. Such messages stand before all others, also those that
 * have not reached the relay. Undefined while nobody knows.
 */
export function hasWaitingMessage(entry: SessionMessages | undefined): boolean | undefined {
    const newest = entry?.messages[0];
    return entry?.isLoaded ? newest?.kind === 'user-text' && newest.pending === true : undefined;
}

/** Permission requests come with the agent's state, not with a message. */
export function replayAgentState(entry: SessionMessages, { agentState }: Session): SessionMessages {
    if (!agentState) return entry;
    const { messages, removedMessageIds } = reducer(entry.reducerState, [], agentState, {
        hasMoreOlder: entry.hasMoreOlder !== false,
    });
    return withChangedMessages(entry, messages, removedMessageIds);
}

/** Takes over what the reducer created, changed or removed. */
export function withChangedMessages(
    entry: SessionMessages,
    changed: readonly Message[],
    removedIds: readonly string[] = [],
): SessionMessages {
    if (changed.length === 0 && removedIds.length === 0) return entry;
    return { ...entry, ...updateTranscriptList(entry, changed, removedIds) };
}

/** The reducer replaces its record of the usage with each change, so the session can hold the same one. */
export function withLatestUsage(session: Session, { latestUsage }: ReducerState): Session {
    return !latestUsage || latestUsage === session.latestUsage ? session : { ...session, latestUsage };
}
