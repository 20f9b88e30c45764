import { getSessionName } from '@/sync/sessions/sessionName';
import { t } from '@/text/t';
import type { Session } from '@/wire/storageTypes';

export interface ScreenFacts {
    isDataReady: boolean;
    session: Session | null;
    /** The address names a pending chat, be it one that has its session by now. */
    isPendingChat: boolean;
    /** A start has opened the screen, perhaps before its session has come. */
    hasEntry: boolean;
}

export interface ScreenState {
    kind: 'loading' | 'loaded' | 'deleted';
    title: string;
    /** Whether the header shows the session in its colours. */
    isConnected: boolean;
}

export function resolveScreenState({ isDataReady, session, isPendingChat, hasEntry }: ScreenFacts): ScreenState {
    if (!isDataReady) return { kind: 'loading', title: '', isConnected: false };
    if (session && !isPendingChat) {
        return { kind: 'loaded', title: getSessionName(session), isConnected: session.presence === 'online' };
    }
    if (isPendingChat || hasEntry) return { kind: 'loaded', title: t('session.newChat'), isConnected: false };
    return { kind: 'deleted', title: t('errors.sessionDeleted'), isConnected: false };
}
