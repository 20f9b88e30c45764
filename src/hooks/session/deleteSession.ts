import { Modal } from '@/modal/Modal';
import { endAgent, untilArrived } from '@/sync/ops/runningAgent';
import { sessionDelete } from '@/sync/ops/sessionRemoval';
import type { Session } from '@/sync/records';
import { sessionOf } from '@/sync/storage/sessionOf';
import { storage } from '@/sync/storage/storage';
import { sync } from '@/sync/sync';
import { t } from '@/text/t';
import { backoff, whilePatient } from '@/utils/async/time';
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
    try {
        await deleteForGood(id);
    } catch (error) {
        // If only the answer was lost with the line, the session turns out to be gone once the line is back.
        void sync.bringUpToDate(id).then(() => deleteSideChats(id));
        throw error;
    }
    await deleteSideChats(id);
}

async function deleteForGood(id: string): Promise<void> {
    const deleted = await sessionDelete(id);
    // The session may be deleted already, by somebody else or by an earlier attempt whose answer was lost.
    if (!deleted.success && sessionOf(id)) await whilePatient(sync.bringUpToDate(id));
    if (!sessionOf(id)) return;
    if (!deleted.success) throw new JorviError(deleted.message || t('sessionInfo.failedToDeleteSession'), false);
    sync.forgetSession(id);
}

/**
 * Once a session is gone, deletes its side chats, also closed ones, and theirs. No list shows them any more and nobody
 * could try again, so this tries until they are gone.
 */
async function deleteSideChats(parentId: string): Promise<void> {
    if (sessionOf(parentId)) return;
    const chats = Object.values(storage.getState().sessions).filter(
        ({ metadata }) => metadata?.isSideChat && metadata.parentSessionId === parentId,
    );
    const end = async (id: string) => {
        // With each attempt: if the line was lost, the agent has not heard of the last one either.
        if (await untilArrived(id)) await endAgent(id);
        await deleteForGood(id);
    };
    const remove = async ({ id }: Session) => {
        await backoff(() => end(id), { persistent: true });
        await deleteSideChats(id);
    };
    await Promise.all(chats.map(remove));
}
