import type { Session } from '@/wire/storageTypes';
import type { Message } from '../../transcript/messageTypes';
import { createReducer, type ReducerState } from '../../transcript/reducer/reducer';
import { MessageIndex, type TranscriptList, updateTranscriptList } from './transcriptList';

/** What the store holds of one session's transcript. */
export interface SessionMessages extends TranscriptList {
    /** Changes in place, and only inside the store's actions. */
    reducerState: ReducerState;
    /** Messages were applied, or the first load ended without any. */
    isLoaded: boolean;
    /** The relay holds older messages. */
    hasMoreOlder: boolean;
    isLoadingOlder: boolean;
}

export function createSessionMessages(): SessionMessages {
    return {
        messages: [],
        messagesMap: MessageIndex.empty,
        reducerState: createReducer(),
        isLoaded: false,
        hasMoreOlder: false,
        isLoadingOlder: false,
    };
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
