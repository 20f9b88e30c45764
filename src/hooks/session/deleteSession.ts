import { Modal } from '@/modal/Modal';
import { endAgent, isRunningByNow } from '@/sync/ops/runningAgent';
import { sessionDelete } from '@/sync/ops/sessionRemoval';
import type { Session } from '@/sync/records';
import { isAgentAtWork } from '@/sync/sessions/sessionState';
import { sessionOf } from '@/sync/storage/sessionOf';
import { sync } from '@/sync/sync';
import { t } from '@/text/t';
import { whilePatient } from '@/utils/async/time';
import { JorviError } from '@/utils/errors/jorviError';
import { offerCleanup } from './askBeforeEnd';
import { catchUpAfterQuestion, PRESS_HOLDS_MS } from './catchUp';
import { untilResumed } from './resumeSession';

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
    const { id } = session;
    const askedAt = Date.now();
    if (!(await isDeletionAgreed())) return;
    await catchUpAfterQuestion(id, askedAt);
    if (!(await offerCleanup(session, isDeletionAgreed))) return;
    let agreedAt = Date.now();
    const before = sessionOf(id) ?? session;
    await untilResumed(id);
    // An agent may just be starting, or its computer may just have woken up. It would go on working where nobody sees
    // it.
    const isRunning = await isRunningByNow(id);
    const latest = sessionOf(id);
    if (latest && isAgentAtWork(latest) && !isAgentAtWork(before)) {
        if (!(await isDeletionAgreed())) return;
        agreedAt = Date.now();
    }
    const isTooLate = () => Date.now() - agreedAt > PRESS_HOLDS_MS;
    if (isRunning && !isTooLate()) await endAgent(id);
    if (isTooLate()) throw new JorviError(t('sessionInfo.failedToDeleteSession'), false);
    leave();
    const deleted = await sessionDelete(id);
    // The session may be deleted already, by somebody else or by an earlier attempt whose answer was lost.
    if (!deleted.success && sessionOf(id)) await whilePatient(sync.bringUpToDate(id));
    if (!sessionOf(id)) return;
    if (!deleted.success) throw new JorviError(deleted.message || t('sessionInfo.failedToDeleteSession'), false);
    sync.forgetSession(id);
}
