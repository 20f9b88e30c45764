import { Modal } from '@/modal/Modal';
import { isKezMetadata } from '@/sync/agents/kezMetadata';
import { type ForkOptions, forkAndSpawn, type SessionForkSource, takeUp, withModesOf } from '@/sync/ops/conversations';
import { endAgent, isRunningByNow, isRunningOrResumed, noteResume, runningCopy } from '@/sync/ops/runningAgent';
import { sessionKill } from '@/sync/ops/sessionCalls';
import { moveDraft } from '@/sync/ops/sessionDraft';
import { getSessionForkSource } from '@/sync/ops/sessionForkSource';
import { sessionRecordArchived } from '@/sync/ops/sessionMetadata';
import { sessionArchive, sessionDelete } from '@/sync/ops/sessionRemoval';
import { machineResumeSession } from '@/sync/ops/spawnSession';
import type { AgentModes, Session } from '@/sync/records';
import { resolveMessageModeMeta, UnsupportedPermissionModeError } from '@/sync/sessions/messageMeta';
import { getResumeAvailability, type ResumeAvailability } from '@/sync/sessions/resumeAvailability';
import { getResumeCommandBlock } from '@/sync/sessions/resumeCommand';
import {
    isAgentAtWork,
    isAsleep,
    isMachineOnline,
    isSessionOnline,
    resolveSessionState,
} from '@/sync/sessions/sessionState';
import { isSessionArchived } from '@/sync/storage/sessionList/sessionRowData';
import { sessionOf } from '@/sync/storage/sessionOf';
import { untilOnline } from '@/sync/storage/signOfLife';
import { storage } from '@/sync/storage/storage';
import type { StorageState } from '@/sync/storage/storageState';
import { whenKnown } from '@/sync/storage/whenKnown';
import { sync } from '@/sync/sync';
import { t } from '@/text/t';
import { whilePatient } from '@/utils/async/time';
import { JorviError } from '@/utils/errors/jorviError';
import { catchUpAfterQuestion, catchUpAfterSleep, connected } from './catchUp';
import { maybeCleanupWorktree } from './useWorktreeCleanup';

/** What the user can do with a session. A failure whose message is written for the user is thrown as a `JorviError`. */

const NO_IDS: ReadonlySet<string> = new Set();

const failure = (message: string) => new JorviError(message, false);

function machineOf({ machines }: StorageState, { metadata }: Session) {
    return (metadata?.machineId && machines[metadata.machineId]) || null;
}

// --- Resume

export function getSessionResume(state: StorageState, session: Session): ResumeAvailability {
    return getResumeAvailability(session, machineOf(state, session), isSessionOnline(session));
}

/**
 * None of these actions waits this long before it acts. If more time has passed, the phone has slept, and the press no
 * longer counts.
 */
const PRESS_HOLDS_MS = 20_000;

/** The sessions that are being resumed. Another press, even on another screen, waits for the same agent. */
const resuming = new Map<string, Promise<string | null>>();

/**
 * Starts the agent of an ended session again, unless somebody else has done so already: a second agent would write into
 * the same conversation. Resolves to the id of the session in which the agent runs, since some go on under a new id, or
 * to null if there is none yet.
 */
export function resumeSession(session: Session): Promise<string | null> {
    const { id } = session;
    const begun = resuming.get(id) ?? startAgain(session).finally(() => resuming.delete(id));
    resuming.set(id, begun);
    return begun;
}

async function startAgain(session: Session): Promise<string | null> {
    const { id } = session;
    const pressedAt = Date.now();
    if (isSessionOnline(session)) return id;
    resumeRequest(session);
    await connected();
    if (await isRunningOrResumed(id)) return id;
    const latest = sessionOf(id);
    if (!latest || Date.now() - pressedAt > PRESS_HOLDS_MS) return null;
    const copy = runningCopy(latest);
    if (copy) {
        moveDraft(id, copy.id);
        return copy.id;
    }

    const request = resumeRequest(latest);
    noteResume(latest);
    const { result, modes } = await withModesOf(id, () => machineResumeSession(request));
    switch (result.type) {
        case 'success':
            // Waits for the agent's first sign of life, since until then the session would be offered for resuming
            // again.
            modes.push({ permissionMode: request.permissionMode, modelMode: request.model });
            await whilePatient(Promise.all([carryOver(id, result.sessionId, modes), untilOnline(result.sessionId)]));
            return result.sessionId;
        case 'requestToApproveDirectoryCreation':
            throw failure(t('sessionInfo.resumeSessionUnexpectedDirectoryPrompt'));
        case 'error':
            throw failure(result.errorMessage);
        default:
            return null;
    }
}

/** Throws if the session cannot be resumed. */
function resumeRequest(session: Session) {
    const { canResume, message } = getSessionResume(storage.getState(), session);
    const machineId = session.metadata?.machineId;
    // Without a message the menu does not offer to resume the session, so its computer has changed since the menu was
    // opened.
    if (!canResume || !machineId) throw message ? failure(message) : new Error('Nothing to resume');
    const { model, permissionMode } = modesOf(session);
    return { machineId, sessionId: session.id, model: model ?? undefined, permissionMode };
}

/** If the session goes on under another id, this takes along what was chosen and typed in the old one. */
async function carryOver(from: string, to: string, asked: readonly AgentModes[]): Promise<void> {
    if (from === to) return sync.refreshSessions();
    whenKnown(to, () => moveDraft(from, to));
    await takeUp(from, to, asked);
}

function modesOf(session: Session) {
    try {
        return resolveMessageModeMeta(session, storage.getState().settings);
    } catch (error) {
        throw error instanceof UnsupportedPermissionModeError ? failure(error.message) : error;
    }
}

// --- Fork

export function canForkSession(state: StorageState, session: Session): boolean {
    const machine = machineOf(state, session);
    return (
        state.settings.expResumeSession &&
        !isKezMetadata(session.metadata) &&
        machine !== null &&
        isMachineOnline(machine) &&
        getSessionForkSource(session) !== null
    );
}

/** Starts a new session with all that the agent knows in this one, and gives its id. */
export function forkSession(session: Session): Promise<string> {
    const source = canForkSession(storage.getState(), session) ? getSessionForkSource(session) : null;
    if (!source) throw failure(t('session.forkErrorMissingMetadata'));
    return copySession(source);
}

/** Starts a new session with a copy of the conversation, which `options` can end at an earlier point. */
export async function copySession(source: SessionForkSource, options?: ForkOptions): Promise<string> {
    const result = await forkAndSpawn(source, options);
    if (result.type === 'success') return result.sessionId;
    throw failure(result.type === 'error' ? result.errorMessage : t('session.forkErrorGeneric'));
}

// --- Archive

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
        if (!(await offerCleanup(session, isEndAgreed))) return unmarkArchiving(id);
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
    const { success, message } = await sessionKill(session.id);
    if (success || hasEnded(session.id)) return;
    throw whyStillRunning(session) ?? failure(message || t('sessionInfo.failedToArchiveSession'));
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

const isArchived = (session: Session | undefined) => !session || isSessionArchived(session, NO_IDS);

/** Asks the user first if ending the session would interrupt its work, or if the session could not be resumed later. */
async function isEndAgreed(session: Session): Promise<boolean> {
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
function backAtWork(session: Session): Session | null {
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
async function offerCleanup(session: Session, askAgain: (session: Session) => Promise<boolean>): Promise<boolean> {
    const { id, metadata } = session;
    const isBackAtWork = () => backAtWork(session) !== null;
    await catchUpAfterSleep(id);
    if (!metadata?.bot && !isBackAtWork()) {
        await maybeCleanupWorktree(id, metadata?.path, metadata?.machineId, isBackAtWork);
    }
    const working = backAtWork(session);
    return !working || askAgain(working);
}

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
    const agreedAt = Date.now();
    // An agent may just be starting, or its computer may just have woken up. It would go on working where nobody sees
    // it.
    if (await isRunningByNow(id)) await endAgent(id);
    if (Date.now() - agreedAt > PRESS_HOLDS_MS) throw failure(t('sessionInfo.failedToDeleteSession'));
    leave();
    const deleted = await sessionDelete(id);
    // The session may be deleted already, by somebody else or by an earlier attempt whose answer was lost.
    if (!deleted.success && sessionOf(id)) await whilePatient(sync.bringUpToDate(id));
    if (!sessionOf(id)) return;
    if (!deleted.success) throw failure(deleted.message || t('sessionInfo.failedToDeleteSession'));
    sync.forgetSession(id);
}

/**
 * Waits for an agent that is just starting, or whose computer has just woken up. It cannot be ended before its first
 * sign of life, and would soon go on working as if nobody had ended it.
 */
async function untilItCanEnd(id: string): Promise<void> {
    if (!sessionOf(id)?.expectedSince) return;
    const askedAt = Date.now();
    await isRunningByNow(id);
    if (Date.now() - askedAt > PRESS_HOLDS_MS) throw failure(t('sessionInfo.failedToArchiveSession'));
}

/** Stops the agent. If it does not answer, the relay archives the session instead. */
async function endSession(session: Session): Promise<void> {
    const { id, metadata } = session;
    await untilItCanEnd(id);
    const agreedAt = Date.now();
    const stopped = await sessionKill(id);
    if (stopped.success) return;
    // Somebody may have gone on with the session while the phone slept.
    if (Date.now() - agreedAt > PRESS_HOLDS_MS) throw failure(t('sessionInfo.failedToArchiveSession'));
    const isActive = sessionOf(id)?.active;
    const reason = whyStillRunning(session);
    if (reason) throw reason;
    // Only the record of such a session tells whether it has ended, and only its agent writes that while it runs.
    const isToldByRecord = isKezMetadata(metadata) || !!metadata?.bot;
    if (isToldByRecord && isActive) throw failure(t('sessionInfo.couldNotBeStopped'));
    const archived = await sessionArchive(id);
    // Somebody else may have deleted the session while the menu was open.
    if (!sessionOf(id)) return;
    if (!archived.success) throw failure(archived.message || t('sessionInfo.failedToArchiveSession'));
    if (isToldByRecord) await sessionRecordArchived(id);
}

/**
 * The error to show if it would be no use to let the relay archive the session instead, otherwise null. A computer that
 * sleeps wakes up with its agents, and each of them reports that it runs. So only the computer itself can end them.
 */
function whyStillRunning(session: Session): JorviError | null {
    const machine = machineOf(storage.getState(), session);
    if (!machine || isMachineOnline(machine)) return null;
    // The session is archived already, and has no agent that could come back.
    if (isArchived(session) && !isAsleep(session, machine)) return null;
    return failure(t('sessionInfo.archiveMachineOffline'));
}
