/*
 * Reads transcripts and their loading state from the store. A session without an entry gets empty
 * or negative values, so views need no check of their own.
 */
import { ownEntry } from '@/utils/values/ownEntry';
import type { UsageData } from '../../records';
import type { Message } from '../../transcript/messageTypes';
import { EMPTY, useStorage } from './useStorage';

export function useSessionMessages(sessionId: string) {
    return useStorage((state) => {
        const entry = ownEntry(state.sessionMessages, sessionId);
        // `isLoaded` tells an empty transcript from one that has not arrived yet.
        return {
            messages: entry?.messages ?? EMPTY,
            isLoaded: entry?.isLoaded ?? false,
            hasMoreOlder: entry?.hasMoreOlder ?? false,
            isLoadingOlder: entry?.isLoadingOlder ?? false,
        };
    });
}

/**
 * Reduces the transcript to two booleans, so a view that needs no messages does not render again
 * for each new one.
 */
export function useSessionMessagePresence(sessionId: string): { hasMessages: boolean; isLoaded: boolean } {
    return useStorage((state) => {
        const entry = ownEntry(state.sessionMessages, sessionId);
        return { hasMessages: !!entry?.messages.length, isLoaded: entry?.isLoaded ?? false };
    });
}

export function useMessage(sessionId: string, messageId: string): Message | null {
    return useStorage((state) => ownEntry(state.sessionMessages, sessionId)?.messagesMap.get(messageId) ?? null);
}

/** Whether one of the user's messages has been waiting for the relay for a while, and must not look sent. */
export function useIsMessageLate(localId: string | null): boolean {
    return useStorage(({ lateMessages }) => localId !== null && lateMessages.has(localId));
}

/**
 * Usage found in the transcript wins over that of the session's record, which serves while the
 * reducer has none. Only null and undefined fall through.
 */
export function useSessionUsage(sessionId: string): UsageData | null {
    return useStorage(
        ({ sessionMessages, sessions }) =>
            ownEntry(sessionMessages, sessionId)?.reducerState.latestUsage ??
            ownEntry(sessions, sessionId)?.latestUsage ??
            null,
    );
}
