import { Modal } from '@/modal/Modal';
import { isKezMetadata } from '@/sync/agents/kezMetadata';
import { endAgent } from '@/sync/ops/runningAgent';
import { sessionRecordArchived } from '@/sync/ops/sessionMetadata';
import { sessionArchive } from '@/sync/ops/sessionRemoval';
import type { Session } from '@/sync/records';
import { getResumeCommandBlock } from '@/sync/sessions/resumeCommand';
import { getSessionNameInDialog } from '@/sync/sessions/sessionName';
import {
    isAsleep,
    isMachineGone,
    isMachineOnline,
    isSessionOnline,
    resolveSessionState,
} from '@/sync/sessions/sessionState';
import { machineOf } from '@/sync/storage/machineOf';
import { isSessionArchived } from '@/sync/storage/sessionList/sessionRowData';
import { sessionOf } from '@/sync/storage/sessionOf';
import { storage } from '@/sync/storage/storage';
import { t } from '@/text/t';
import { JorviError } from '@/utils/errors/jorviError';
import { type Decision, decidedOn } from './decidedOn';
import { maybeCleanupWorktree } from './useWorktreeCleanup';

export interface ArchiveCallbacks {
    onBeforeArchive?: () => void;
    /** Not called after a failure. */
    onAfterArchive?: () => void;
}

/** Asks the user first if ending the session would interrupt its work, or if the session could not be resumed later. */
async function isEndAgreed(session: Session): Promise<boolean> {
    if (!isSessionOnline(session)) return true;
    const state = resolveSessionState({ ...session, isOnline: true });
    if (state === 'waiting' && getResumeCommandBlock(session)) return true;
    const question = `${getSessionNameInDialog(session)}\n\n${t('sessionInfo.archiveSessionConfirm')}`;
    return Modal.confirm(t('sessionInfo.archiveSession'), question, {
        confirmText: t('session.archiveAction'),
        destructive: true,
    });
}

/**
 * Ends a session and archives it. If its agent has gone to work since the press, the user is asked again. The lists show
 * the session among the archived ones at once, and in its old place again if that fails or the user changes their mind.
 */
export async function archiveSession(session: Session, callbacks: ArchiveCallbacks = {}): Promise<void> {
    if (!(await isEndAgreed(session))) return;
    const decision = decidedOn(session, isEndAgreed);
    const { markArchiving, unmarkArchiving } = storage.getState();
    const { id, metadata } = session;
    callbacks.onBeforeArchive?.();
    markArchiving(id);
    try {
        if (!metadata?.bot) await maybeCleanupWorktree(id, metadata?.path, metadata?.machineId, decision);
        if (!(await decision.holds())) return unmarkArchiving(id);
        await endSession(session, decision);
    } catch (error) {
        unmarkArchiving(id);
        if (!hasEnded(id) || !isArchived(sessionOf(id))) throw error;
    }
    callbacks.onAfterArchive?.();
}

/**
 * Ends the agent and does nothing else: the session leaves its list once the relay tells that nobody runs it. One that
 * nobody runs any more is archived, since a session of Kez would stay in the list.
 */
export async function stopSession(session: Session): Promise<void> {
    if (!(await isEndAgreed(session))) return;
    if (!(await decidedOn(session, isEndAgreed).holds())) return;
    const latest = sessionOf(session.id);
    if (latest && !isSessionOnline(latest)) return archiveSession(latest);
    const { success, message } = await endAgent(session.id);
    if (success || hasEnded(session.id)) return;
    throw whyStillRunning(session) ?? new JorviError(message || t('sessionInfo.failedToArchiveSession'), false);
}

/**
 * Whether the session has ended according to the relay: then only the computer's answer was late, and nothing has
 * failed. A session whose computer has gone to sleep has not ended, nor has one whose agent is on its way.
 */
function hasEnded(id: string): boolean {
    const session = sessionOf(id);
    if (!session) return true;
    const isComing = !!session.expectedSince || isAsleep(session, machineOf(storage.getState(), session));
    return !isSessionOnline(session) && !isComing;
}

const NO_IDS: ReadonlySet<string> = new Set();

const isArchived = (session: Session | undefined) => !session || isSessionArchived(session, NO_IDS);

/** Stops the agent. If it does not answer, the relay archives the session instead. */
async function endSession(session: Session, decision: Decision): Promise<void> {
    const { id, metadata } = session;
    const stopped = await endAgent(id);
    if (stopped.success) return;
    // Somebody may have gone on with the session while the phone slept.
    if (!decision.isUntouched()) throw new JorviError(t('sessionInfo.failedToArchiveSession'), false);
    const isActive = sessionOf(id)?.active;
    const reason = whyStillRunning(session);
    if (reason) throw reason;
    // Only the record of such a session tells whether it has ended, and only its agent writes that while it runs.
    const isToldByRecord = isKezMetadata(metadata) || !!metadata?.bot;
    if (isToldByRecord && isActive) throw new JorviError(t('sessionInfo.couldNotBeStopped'), false);
    const archived = await sessionArchive(id);
    // Somebody else may have deleted the session while the menu was open.
    if (!sessionOf(id)) return;
    if (!archived.success) throw new JorviError(archived.message || t('sessionInfo.failedToArchiveSession'), false);
    if (isToldByRecord) await sessionRecordArchived(id);
}

/**
 * The error to show if it would be no use to let the relay archive the session instead, otherwise null. A computer that
 * sleeps wakes up with its agents, and each of them reports that it runs. So only the computer itself can end them,
 * unless it has been away for so long that nobody expects it back.
 */
function whyStillRunning(session: Session): JorviError | null {
    const machine = machineOf(storage.getState(), session);
    if (!machine || isMachineOnline(machine) || isMachineGone(machine)) return null;
    // The session is archived already, and has no agent that could come back.
    if (isArchived(session) && !isAsleep(session, machine)) return null;
    return new JorviError(t('sessionInfo.archiveMachineOffline'), false);
}
