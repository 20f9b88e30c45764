import { LINE_PATIENCE_MS } from '@/sync/ops/callAnswers';
import { takeUp, withModesOf } from '@/sync/ops/conversations';
import {
    forgetResume,
    isRunningByNow,
    isRunningOrResumed,
    LOOK_MS,
    noteResume,
    runningCopy,
} from '@/sync/ops/runningAgent';
import { moveDraft } from '@/sync/ops/sessionDraft';
import { machineResumeSession } from '@/sync/ops/spawnSession';
import type { AgentModes, Session } from '@/sync/records';
import { resolveMessageModeMeta, UnsupportedPermissionModeError } from '@/sync/sessions/messageMeta';
import { getResumeAvailability, type ResumeAvailability } from '@/sync/sessions/resumeAvailability';
import { isSessionOnline } from '@/sync/sessions/sessionState';
import { machineOf } from '@/sync/storage/machineOf';
import { sessionOf } from '@/sync/storage/sessionOf';
import { untilOnline } from '@/sync/storage/signOfLife';
import { storage } from '@/sync/storage/storage';
import type { StorageState } from '@/sync/storage/storageState';
import { whenKnown } from '@/sync/storage/whenKnown';
import { sync } from '@/sync/sync';
import { t } from '@/text/t';
import { delay, whilePatient } from '@/utils/async/time';
import { JorviError } from '@/utils/errors/jorviError';
import { connected } from './connected';

export function getSessionResume(state: StorageState, session: Session): ResumeAvailability {
    return getResumeAvailability(session, machineOf(state, session), isSessionOnline(session));
}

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

/** Agents start again within this time, also over a slow connection. A computer that is asleep answers much later. */
export const USUAL_RESUME_MS = 10_000;

/** Waits while the session is being resumed from here: nobody can end an agent that is on its way. */
export async function untilResumed(id: string): Promise<void> {
    await Promise.race([resuming.get(id)?.catch(() => {}), delay(USUAL_RESUME_MS)]);
}

/** If more time has passed since the press, the phone has slept, and somebody else may have resumed the session. */
const PRESS_HOLDS_MS = LINE_PATIENCE_MS + LOOK_MS;

async function startAgain(session: Session): Promise<string | null> {
    const { id } = session;
    const pressedAt = Date.now();
    if (isSessionOnline(session)) return id;
    resumeRequest(session);
    await connected();
    if (await isRunningOrResumed(id)) return id;
    const latest = sessionOf(id);
    if (!latest) return null;
    if (Date.now() - pressedAt > PRESS_HOLDS_MS) throw new JorviError(t('modals.serverUnreachable'), false);
    const copy = runningCopy(latest);
    if (copy) {
        moveDraft(id, copy.id);
        return copy.id;
    }

    const request = resumeRequest(latest);
    noteResume(id);
    const { result, modes } = await withModesOf(id, () => machineResumeSession(request));
    switch (result.type) {
        case 'success':
            if (result.sessionId !== id) forgetResume(id);
            // Waits for the agent's first sign of life, since until then the session would be offered for resuming
            // again.
            modes.push({ permissionMode: request.permissionMode, modelMode: request.model });
            await whilePatient(Promise.all([carryOver(id, result.sessionId, modes), untilOnline(result.sessionId)]));
            return result.sessionId;
        case 'requestToApproveDirectoryCreation':
            throw new JorviError(t('sessionInfo.resumeSessionUnexpectedDirectoryPrompt'), false);
        case 'error':
            if (!result.isUncertain) forgetResume(id);
            // If only the answer was lost with the connection, the agent starts all the same.
            if (result.isUnanswered && (await isRunningOnceConnected(id))) return id;
            throw new JorviError(result.errorMessage, false);
        default:
            return null;
    }
}

const isRunningOnceConnected = (id: string): Promise<boolean> =>
    connected().then(
        () => isRunningByNow(id),
        () => false,
    );

/** Throws if the session cannot be resumed. */
function resumeRequest(session: Session) {
    const { canResume, message } = getSessionResume(storage.getState(), session);
    const machineId = session.metadata?.machineId;
    // Without a message the menu does not offer to resume the session, so its computer has changed since the menu was
    // opened.
    if (!canResume || !machineId) throw message ? new JorviError(message, false) : new Error('Nothing to resume');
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
        throw error instanceof UnsupportedPermissionModeError ? new JorviError(error.message, false) : error;
    }
}
