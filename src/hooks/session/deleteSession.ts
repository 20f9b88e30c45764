import { Modal } from '@/modal/Modal';
import { endAgent } from '@/sync/ops/runningAgent';
import { sessionDelete } from '@/sync/ops/sessionRemoval';
import type { Session } from '@/sync/records';
import { sessionOf } from '@/sync/storage/sessionOf';
import { sync } from '@/sync/sync';
import { t } from '@/text/t';
import { whilePatient } from '@/utils/async/time';
import { JorviError } from '@/utils/errors/jorviError';
import { decidedOn } from './decidedOn';
import { maybeCleanupWorktree } from './useWorktreeCleanup';

const isDeletionAgreed = () =>
    Modal.confirm(t('sessionInfo.deleteSession'), t('sessionInfo.deleteSessionWarning'), {
        confirmText: t('sessionInfo.deleteSession'),
        destructive: true,
    });

/**
 * Deletes a session for good, once the user has agreed. They are asked again if somebody has gone on in the session
 * meanwhile. `leave` closes its screens before it is deleted, so that they do not turn into those of a deleted session.
 */
export async function deleteSession(session: Session, leave: () => void): Promise<void> {
    const { id, metadata } = session;
    if (!(await isDeletionAgreed())) return;
    const decision = decidedOn(session, isDeletionAgreed);
    await maybeCleanupWorktree(id, metadata?.path, metadata?.machineId, decision);
    if (!(await decision.holds())) return;
    // Its agent would go on working where nobody sees it.
    if (sessionOf(id)?.active) await endAgent(id);
    if (!decision.isUntouched()) throw new JorviError(t('sessionInfo.failedToDeleteSession'), false);
    leave();
    const deleted = await sessionDelete(id);
    // The session may be deleted already, by somebody else or by an earlier attempt whose answer was lost.
    if (!deleted.success && sessionOf(id)) await whilePatient(sync.bringUpToDate(id));
    if (!sessionOf(id)) return;
    if (!deleted.success) throw new JorviError(deleted.message || t('sessionInfo.failedToDeleteSession'), false);
    sync.forgetSession(id);
}
