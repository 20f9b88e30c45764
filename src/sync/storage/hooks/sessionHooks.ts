import { useStore } from 'zustand';
import { memoizeLast } from '@/utils/values/memoizeLast';
import { ownEntry } from '@/utils/values/ownEntry';
import { selectAgentFormCommunication, selectPendingCommunications } from '../../agents/agentQuestions';
import type { Session } from '../../records';
import { resolveSessionAvatar } from '../../sessions/sessionPicture';
import { isAgentAtWork } from '../../sessions/sessionState';
import type { ToolCall } from '../../transcript/messageTypes';
import type { SessionListViewItem, SessionsData } from '../sessionList/sessionListViewData';
import { storage } from '../storage';
import type { StorageState } from '../storageState';
import { useDeepEqual } from './useDeepEqual';
import { EMPTY, newestFirst, useStorage } from './useStorage';

// Lists are derived once for all views, and only when their source changed.
const listSessions = memoizeLast((sessions: StorageState['sessions']) =>
    newestFirst(Object.values(sessions).filter((session) => session.metadata?.isSideChat !== true)),
);

const listSideChats = memoizeLast((sessions: StorageState['sessions']) =>
    Object.values(sessions)
        .filter(({ metadata }) => metadata?.isSideChat === true && metadata.lifecycleState !== 'archived')
        .sort((first, second) => first.createdAt - second.createdAt),
);

export function useIsDataReady(): boolean {
    return useStorage((state) => state.isDataReady);
}

/** Null until the sessions are loaded. */
export function useSessions(): SessionsData | null {
    return useStorage((state) => (state.isDataReady ? state.sessionsData : null));
}

/** All sessions but side chats, the last changed first. Empty until the sessions are loaded. */
export function useAllSessions(): readonly Session[] {
    return useStorage((state) => (state.isDataReady ? listSessions(state.sessions) : EMPTY));
}

/**
 * Null until the sessions are loaded. The list and its items stay the same objects while nothing that they show has
 * changed.
 */
export function useSessionListViewData(): SessionListViewItem[] | null {
    return useStorage(selectSessionListViewData);
}

export function selectSessionListViewData(state: StorageState): SessionListViewItem[] | null {
    return state.isDataReady ? state.sessionListViewData : null;
}

export function useSession(sessionId: string): Session | null {
    return useStorage((state) => ownEntry(state.sessions, sessionId) ?? null);
}

/**
 * Whether a tool call without a result is really running, and not left over by an agent that has stopped. Without a
 * known session it counts as running.
 */
export function useIsCallRunning({ state }: Pick<ToolCall, 'state'>, sessionId: string | undefined): boolean {
    return useStorage((storage) => {
        if (state !== 'running') return false;
        const session = ownEntry(storage.sessions, sessionId ?? '');
        return !session || isAgentAtWork(session);
    });
}

/** Oldest first. */
export function useSideChatSessions(parentSessionId: string): readonly Session[] {
    return useStorage((state) => {
        const chats = parentSessionId
            ? listSideChats(state.sessions).filter(({ metadata }) => metadata?.parentSessionId === parentSessionId)
            : EMPTY;
        return chats.length > 0 ? chats : EMPTY;
    });
}

export function useSessionAvatar(sessionId: string) {
    return useStorage((state) => {
        const session = ownEntry(state.sessions, sessionId);
        return session ? resolveSessionAvatar(session, state.projects) : null;
    });
}

/** What the agent waits for, except permission requests. */
export function useSessionPendingCommunications(sessionId: string) {
    return useStore(
        storage,
        useDeepEqual((state: StorageState) =>
            selectPendingCommunications(ownEntry(state.sessions, sessionId)?.agentState),
        ),
    );
}

export function useSessionAgentFormCommunication(sessionId: string, toolUseId: string) {
    return useStore(
        storage,
        useDeepEqual((state: StorageState) =>
            selectAgentFormCommunication(ownEntry(state.sessions, sessionId)?.agentState, toolUseId),
        ),
    );
}
