import type { Session } from '@/sync/records';
import { getSessionName } from '@/sync/sessions/sessionName';
import { t } from '@/text/t';

export interface ScreenFacts {
    isDataReady: boolean;
    session: Session | null;
    /** The address names a pending chat, be it one that has its session by now. */
    isPendingChat: boolean;
    /** A start has opened the screen, perhaps before its session has come. */
    hasEntry: boolean;
    /** The app was told that there is no such session. */
    isGone: boolean;
}

export interface ScreenState {
    kind: 'loading' | 'loaded' | 'deleted';
    title: string;
    /** Whether the header shows the session in its colours. */
    isConnected: boolean;
}

const awaited: ScreenState = { kind: 'loading', title: '', isConnected: false };

export function resolveScreenState({
    isDataReady,
    session,
    isPendingChat,
    hasEntry,
    isGone,
}: ScreenFacts): ScreenState {
    if (!isDataReady && !isGone) return awaited;
    if (session && !isPendingChat) {
        return { kind: 'loaded', title: getSessionName(session), isConnected: session.presence === 'online' };
    }
    if (isPendingChat || hasEntry) return { kind: 'loaded', title: t('session.newChat'), isConnected: false };
    return isGone ? { kind: 'deleted', title: t('errors.sessionDeleted'), isConnected: false } : awaited;
}
