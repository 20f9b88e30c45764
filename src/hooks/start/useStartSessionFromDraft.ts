import { useState } from 'react';
import { Modal } from '@/modal/Modal';
import { SessionStarter, type StarterView, type StartRequest } from '@/sync/newSession/start/sessionStarter';
import type { StartPhase } from '@/sync/newSession/start/startProgress';
import { t } from '@/text/t';
import { useNavigateToSession } from '../navigation/useNavigateToSession';

/** The dialogs in which a start shows its errors and questions. */
export const startDialogs: Omit<StarterView, 'showPhase'> = {
    alert: (message) => Modal.alert(t('common.error'), message),
    confirmNewFolder: (directory) =>
        Modal.confirm(t('session.createDirectoryTitle'), t('session.createDirectoryBody', { directory }), {
            cancelText: t('common.cancel'),
            confirmText: t('common.create'),
        }),
};

export type StartSessionOptions = Omit<StartRequest, 'openSession' | 'shown'> &
    Partial<Pick<StartRequest, 'openSession'>>;

/**
 * Starts sessions from the form for new ones, one at a time for each component that uses this hook. Options replace
 * fields of the form.
 */
export function useStartSessionFromDraft() {
    const navigateToSession = useNavigateToSession();
    const [phase, showPhase] = useState<StartPhase | null>(null);
    const [starter] = useState(() => new SessionStarter({ ...startDialogs, showPhase }));

    return {
        isStarting: phase !== null,
        phase,
        /** Resolves to whether a session was opened. If not, the user has been told why. */
        startSession: (options: StartSessionOptions = {}): Promise<boolean> =>
            starter.start({ ...options, openSession: options.openSession ?? navigateToSession }),
        cancelStart: starter.cancel,
    };
}
