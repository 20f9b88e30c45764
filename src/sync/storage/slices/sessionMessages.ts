import type { Session } from '../../records';
import type { Message } from '../../transcript/messageTypes';
import { createReducer, type ReducerState, reducer } from '../../transcript/reducer/reducer';
import { MessageIndex, type TranscriptList, updateTranscriptList } from './transcriptList';

/** What the store holds of one session's transcript. */
export interface SessionMessages extends TranscriptList {
    /** The reducer changes this object in place, and only inside the store's actions. */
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
 * Whether one of the user's messages still waits for the agent. Such messages are sorted before all others, even before
 * those that have not reached the relay. Undefined while the transcript is not loaded.
 */
export function hasWaitingMessage(entry: SessionMessages | undefined): boolean | undefined {
    const newest = entry?.messages[0];
    return entry?.isLoaded ? newest?.kind === 'user-text' && newest.pending === true : undefined;
}

/** Updates the transcript after a change of the agent state, which contains the agent's permission requests. */
export function replayAgentState(entry: SessionMessages, { agentState }: Session): SessionMessages {
    if (!agentState) return entry;
    const { messages, removedMessageIds } = reducer(entry.reducerState, [], agentState, {
        hasMoreOlder: entry.hasMoreOlder !== false,
    });
    return withChangedMessages(entry, messages, removedMessageIds);
}

/** Puts what the reducer has created, changed or removed into the transcript. */
export function withChangedMessages(
    entry: SessionMessages,
    changed: readonly Message[],
    removedIds: readonly string[] = [],
): SessionMessages {
    if (changed.length === 0 && removedIds.length === 0) return entry;
    return { ...entry, ...updateTranscriptList(entry, changed, removedIds) };
}

/**
 * Copies the latest usage into the session. The reducer replaces that object with each change, so comparing by identity
 * is enough.
 */
export function withLatestUsage(session: Session, { latestUsage }: ReducerState): Session {
    return !latestUsage || latestUsage === session.latestUsage ? session : { ...session, latestUsage };
}
