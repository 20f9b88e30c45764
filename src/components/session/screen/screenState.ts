import type { SessionAbsence } from '@/hooks/session/useSessionAbsence';
import type { Session } from '@/sync/records';
import { getSessionName } from '@/sync/sessions/sessionName';
import { t } from '@/text/t';
import { absenceWords } from '../placeholders/absenceWords';

export interface ScreenFacts {
    isDataReady: boolean;
    session: Session | null;
    /** The screen's address names a pending chat, even if that chat has its session by now. */
    isPendingChat: boolean;
    /** A start has opened the screen, perhaps before its session has arrived. */
    hasEntry: boolean;
    absence: SessionAbsence | null;
}

export interface ScreenState {
    kind: 'loading' | 'loaded' | SessionAbsence;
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
    absence,
}: ScreenFacts): ScreenState {
    if (!isDataReady && !absence) return awaited;
    if (session && !isPendingChat) {
        return { kind: 'loaded', title: getSessionName(session), isConnected: session.presence === 'online' };
    }
    if (isPendingChat || hasEntry) return { kind: 'loaded', title: t('session.newChat'), isConnected: false };
    return absence ? { kind: absence, title: absenceWords(absence).title, isConnected: false } : awaited;
}
