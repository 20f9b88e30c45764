import { useRouter } from 'expo-router';
import { Modal } from '@/modal/Modal';
import { tellFailure } from '@/modal/tellFailure';
import { sessionKill } from '@/sync/ops/sessionCalls';
import { sessionArchive } from '@/sync/ops/sessionRemoval';
import { storage } from '@/sync/storage/storage';
import { t } from '@/text/t';
import { getSessionRoute } from '@/utils/notificationRouting';

/** Puts a session away. The lists show it at once among the archived ones, and back in its place if that fails. */
async function archiveSession(sessionId: string): Promise<void> {
    const { archivingSessionIds, markArchiving, unmarkArchiving } = storage.getState();
    if (archivingSessionIds.has(sessionId)) return;
    markArchiving(sessionId);
    const stopped = await sessionKill(sessionId);
    const result = stopped.success ? stopped : await sessionArchive(sessionId);
    if (result.success) return;
    unmarkArchiving(sessionId);
    tellFailure(result.message || t('sessionInfo.failedToArchiveSession'));
}

/**
 * What a row does with its session besides opening it. There are many rows and few such actions, so a row knows only the
 * id, and everything else is read when the person asks for it.
 */
export function useSessionRowActions() {
    const router = useRouter();
    return {
        archiveSession,
        showActions: (sessionId: string) => {
            if (!storage.getState().sessions[sessionId]) return;
            Modal.alert(t('session.actionsTitle'), undefined, [
                { text: t('profile.details'), onPress: () => router.push(`${getSessionRoute(sessionId)}/info`) },
                {
                    text: t('session.archiveAction'),
                    style: 'destructive',
                    onPress: () => void archiveSession(sessionId),
                },
                { text: t('common.cancel'), style: 'cancel' },
            ]);
        },
    };
}
