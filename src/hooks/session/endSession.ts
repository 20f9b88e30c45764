import { isKezMetadata } from '@/sync/agents/kezMetadata';
import { endAgent, isAgentExpected, isRunningByNow } from '@/sync/ops/runningAgent';
import { sessionRecordArchived } from '@/sync/ops/sessionMetadata';
import { sessionArchive } from '@/sync/ops/sessionRemoval';
import type { Session } from '@/sync/records';
import { isAsleep, isMachineGone, isMachineOnline, isSessionOnline } from '@/sync/sessions/sessionState';
import { machineOf } from '@/sync/storage/machineOf';
import { isSessionArchived } from '@/sync/storage/sessionList/sessionRowData';
import { sessionOf } from '@/sync/storage/sessionOf';
import { storage } from '@/sync/storage/storage';
import { t } from '@/text/t';
import { JorviError } from '@/utils/errors/jorviError';
import { backAtWork, isEndAgreed, offerCleanup } from './askBeforeEnd';
import { catchUpAfterSleep, PRESS_HOLDS_MS } from './catchUp';
import { untilResumed } from './resumeSession';

export interface ArchiveCallbacks {
    onBeforeArchive?: () => void;
    /** Not called after a failure. */
    onAfterArchive?: () => void;
}

/**
 * Ends a session and archives it. The lists show it among the archived sessions at once, and in its old place again if
 * that fails or the user changes their mind.
 */
export async function archiveSession(session: Session, callbacks: ArchiveCallbacks = {}): Promise<void> {
    if (!(await isEndAgreed(session))) return;
    const { markArchiving, unmarkArchiving } = storage.getState();
    const { id } = session;
    callbacks.onBeforeArchive?.();
    markArchiving(id);
    try {
        if (!(await offerCleanup(session, isEndAgreed)) || !(await mayEndByNow(id))) return unmarkArchiving(id);
        await endSession(session);
    } catch (error) {
        unmarkArchiving(id);
        if (!hasEnded(id) || !isArchived(sessionOf(id))) throw error;
    }
    callbacks.onAfterArchive?.();
}

/** Ends the agent and does nothing else: the session leaves its list once the relay tells that nobody runs it. */
export async function stopSession(session: Session): Promise<void> {
    if (!(await isEndAgreed(session))) return;
    await catchUpAfterSleep(session.id);
    const working = backAtWork(session);
    if (working && !(await isEndAgreed(working))) return;
    if (!(await mayEndByNow(session.id))) return;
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

/**
 * Waits for an agent that was just resumed, or whose computer has just woken up. It cannot be ended before its first
 * sign of life, and would soon go on working as if nobody had ended it. Resolves to whether it may end: if it comes
 * back at work, only the user can tell.
 */
async function mayEndByNow(id: string): Promise<boolean> {
    const askedAt = Date.now();
    const before = sessionOf(id);
    await untilResumed(id);
    const session = sessionOf(id);
    if (session && isAgentExpected(session)) await isRunningByNow(id);
    if (Date.now() - askedAt > PRESS_HOLDS_MS) throw new JorviError(t('sessionInfo.failedToArchiveSession'), false);
    const working = before ? backAtWork(before) : null;
    return !working || isEndAgreed(working);
}

/** Stops the agent. If it does not answer, the relay archives the session instead. */
async function endSession(session: Session): Promise<void> {
    const { id, metadata } = session;
    const agreedAt = Date.now();
    const stopped = await endAgent(id);
    if (stopped.success) return;
    // Somebody may have gone on with the session while the phone slept.
    if (Date.now() - agreedAt > PRESS_HOLDS_MS) throw new JorviError(t('sessionInfo.failedToArchiveSession'), false);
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
