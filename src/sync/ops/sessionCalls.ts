/*
 * Sends a person's decisions about a session to its computer as RPCs. Abort, permissions,
 * questions and goals ignore the content of the answer and fail only if the call does. Ending a
 * session folds each failure into an `Outcome`, while the picture and the switch check the answer
 * and throw. Cancelling a question goes through `deliverAnswer` and compares entries of
 * `sentAnswers`, so that a newer answer is not undone.
 */
import type { AgentQuestionAnswer } from '@/wire/agentState';
import { kezCanAbort } from '../agents/kezCapabilities';
import { isKezMetadata } from '../agents/kezMetadata';
import { apiSocket } from '../relay/socket/apiSocket';
import { deliverAnswer } from './answerDelivery';
import { folded, LINE_PATIENCE_MS, type Outcome, readable } from './callAnswers';
import { sentAnswers } from './sentAnswers';
import { metadataOf } from './sessionMetadata';

/** The harness shows this to its agent, so the words are part of the call. */
const ABORT_REASON =
    "The user doesn't want to proceed with this tool use. The tool use was rejected (eg. if it was a file edit, " +
    'the new_string was NOT written to the file). STOP what you are doing and wait for the user to tell you how to ' +
    'proceed.';

export async function sessionAbort(sessionId: string): Promise<void> {
    const metadata = metadataOf(sessionId);
    if (!kezCanAbort(metadata)) throw new Error('Abort is not available for this session');
    // A Kez session gets an empty object instead of the reason.
    const parameters = isKezMetadata(metadata) ? {} : { reason: ABORT_REASON };
    // `lineMs` limits the wait for a connection, so that an abort does not take effect long after
    // it was pressed.
    await apiSocket.sessionRPC(sessionId, 'abort', parameters, { lineMs: LINE_PATIENCE_MS });
}

/**
 * `approved` is set by the function that is called and not derived from this value, so the caller
 * has to pass a decision that fits.
 */
type PermissionDecision = 'approved' | 'approved_for_session' | 'denied' | 'abort';

export async function sessionAllow(
    sessionId: string,
    requestId: string,
    mode?: string,
    allowTools?: string[],
    decision?: PermissionDecision,
    updatedInput?: Record<string, unknown>,
): Promise<void> {
    const answer = { id: requestId, approved: true, mode, allowTools, decision, updatedInput };
    await apiSocket.sessionRPC(sessionId, 'permission', answer);
}

export async function sessionDeny(
    sessionId: string,
    requestId: string,
    mode?: string,
    allowTools?: string[],
    decision?: PermissionDecision,
): Promise<void> {
    // The decision "abort" still travels as a `permission` call and not through `sessionAbort`.
    const answer = { id: requestId, approved: false, mode, allowTools, decision };
    await apiSocket.sessionRPC(sessionId, 'permission', answer);
}

/**
 * Keeps no entry in `sentAnswers`. That is done by `sendAnswer`, whose `send` can wrap this call.
 */
export async function sessionAnswerQuestion(
    sessionId: string,
    questionId: string,
    answers: Record<string, AgentQuestionAnswer>,
    kind = 'form',
): Promise<void> {
    await apiSocket.sessionRPC(sessionId, 'communication', { id: questionId, kind, status: 'answered', answers });
}

export function sessionCancelCommunication(sessionId: string, questionId: string, kind = 'form'): Promise<void> {
    const send = async () => {
        await apiSocket.sessionRPC(sessionId, 'communication', { id: questionId, kind, status: 'cancelled' });
    };
    // Compared by identity: `sendAnswer` stores a new object for each press and another one when
    // it fails. If there was no entry at first and "A" is pressed later, undefined no longer
    // equals the entry, and the question counts as decided.
    const given = sentAnswers.of(sessionId, questionId);
    // Somebody who has answered the question since the press has changed their mind.
    const isUndecided = () => sentAnswers.of(sessionId, questionId) === given;
    return deliverAnswer({ sessionId, requestId: questionId, send, isUndecided });
}

export async function sessionGoalAction(
    sessionId: string,
    action: 'clear' | 'edit',
    objective?: string,
): Promise<void> {
    // Without a connection this fails soon, since later the agent may have another goal.
    await apiSocket.sessionRPC(sessionId, 'goal-action', { action, objective }, { lineMs: LINE_PATIENCE_MS });
}

/** Shorter than for other calls: a person waits for the session to end, and there are other ways to end it. */
const STOP_MS = 10_000;

/**
 * Resolves even if the call fails, so callers must look at `success`.
 */
export function sessionKill(sessionId: string): Promise<Outcome> {
    return folded(
        () => apiSocket.sessionRPC<Outcome>(sessionId, 'killSession', {}, { answerMs: STOP_MS }),
        (message) => ({ success: false, message }),
    );
}

export async function sessionSetAvatar(sessionId: string, parameters: Record<string, unknown>): Promise<void> {
    const answer = await apiSocket.sessionRPC<{ success?: boolean; error?: string }>(
        sessionId,
        'setAvatar',
        parameters,
    );
    // A null answer fails too. With `||` an empty `error` also falls back to the general words.
    if (answer?.success !== true) throw new Error(answer?.error || 'The picture could not be set.');
}

/** Hands the session over to the phone or back to the terminal. */
export async function sessionSwitch(sessionId: string, to: 'remote' | 'local'): Promise<unknown> {
    // `readable` throws if the answer is null.
    return readable(await apiSocket.sessionRPC(sessionId, 'switch', { to }));
}
