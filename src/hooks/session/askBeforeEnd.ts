import { Modal } from '@/modal/Modal';
import type { Session } from '@/sync/records';
import { getResumeCommandBlock } from '@/sync/sessions/resumeCommand';
import { isAgentAtWork, isSessionOnline, resolveSessionState } from '@/sync/sessions/sessionState';
import { sessionOf } from '@/sync/storage/sessionOf';
import { t } from '@/text/t';
import { catchUpAfterSleep } from './catchUp';
import { maybeCleanupWorktree } from './useWorktreeCleanup';

/** Asks the user first if ending the session would interrupt its work, or if the session could not be resumed later. */
export async function isEndAgreed(session: Session): Promise<boolean> {
    if (!isSessionOnline(session)) return true;
    const state = resolveSessionState({ ...session, isOnline: true });
    if (state === 'waiting' && getResumeCommandBlock(session)) return true;
    return Modal.confirm(t('sessionInfo.archiveSession'), t('sessionInfo.archiveSessionConfirm'), {
        confirmText: t('session.archiveAction'),
        destructive: true,
    });
}

/**
 * The latest state of the session, if its agent was idle at the press and is at work now, or had ended and was resumed.
 * Otherwise null.
 */
export function backAtWork(session: Session): Session | null {
    const latest = sessionOf(session.id);
    if (!latest || isAgentAtWork(session)) return null;
    const isResumed = isSessionOnline(latest) && !isSessionOnline(session);
    return isResumed || isAgentAtWork(latest) ? latest : null;
}

/**
 * Offers to delete the session's worktree, and resolves to whether the session may end. The phone may have slept until
 * the press, and the question about the worktree may stand for hours. If the agent is at work again by then, its
 * worktree stays, and it only ends if the user agrees to that too.
 */
export async function offerCleanup(
    session: Session,
    askAgain: (session: Session) => Promise<boolean>,
): Promise<boolean> {
    const { id, metadata } = session;
    // An agent that is still on its way may turn out to be at work.
    const needsWorktree = () => backAtWork(session) !== null || !!sessionOf(id)?.expectedSince;
    await catchUpAfterSleep(id);
    if (!metadata?.bot && !needsWorktree()) {
        await maybeCleanupWorktree(id, metadata?.path, metadata?.machineId, needsWorktree);
    }
    const working = backAtWork(session);
    return !working || askAgain(working);
}
