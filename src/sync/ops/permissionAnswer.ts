import { ownEntry } from '@/utils/values/ownEntry';
import { offersPermissionMode } from '../agents/modeOptions';
import type { Session } from '../records';
import { asksToLeavePlan } from '../sessions/messagePlanMode';
import { mayHoldNewChoice } from '../storage/pushPending';
import { sessionOf } from '../storage/sessionOf';
import { sessionSetAgentModes } from './agentModes';
import { type DecisionNews, sendAnswer } from './sentAnswers';
import { sessionAllow, sessionDeny } from './sessionCalls';

type Decision = Parameters<typeof sessionAllow>[4];

export interface PermissionReply {
    /** Which of the offered answers this is. */
    kind: string;
    /** What goes to the computer. */
    sent: { approved: boolean; mode?: string; allowTools?: string[]; decision?: Decision };
}

/** Whether a mode was chosen since the press, on this or another device. */
function hasChosenSince(pressed: Session, { modeChoices, metadata }: Session, tool?: string): boolean {
    // These modes in the record are no new choice. One that was chosen here before the press may only now have been
    // written, and so may the plan mode that the request asked to leave.
    const known = [
        pressed.permissionMode,
        pressed.metadata?.permissionMode,
        asksToLeavePlan(tool) ? 'plan' : undefined,
    ];
    return modeChoices !== pressed.modeChoices || !known.includes(metadata?.permissionMode);
}

/** Whether the record has changed only once since the press, by the mode that was chosen here before the press. */
function isOwnWrite(pressed: Session, { metadata, metadataVersion }: Session): boolean {
    const isPending = pressed.unwrittenModes?.permissionMode !== undefined;
    const isNext = metadataVersion === pressed.metadataVersion + 1;
    return isPending && isNext && metadata?.permissionMode === pressed.permissionMode;
}

/**
 * Sets the session's mode by the decision that the computer has recorded. That may be another phone's, if it was
 * quicker.
 */
function followWithMode(
    pressed: Session | undefined,
    requestId: string,
    { sent }: PermissionReply,
    { wasCut, isLive, fate }: DecisionNews,
): void {
    const session = pressed && sessionOf(pressed.id);
    const decision = ownEntry(session?.agentState?.completedRequests ?? {}, requestId);
    if (!session || decision?.status !== 'approved') return;
    const isOwn = sent.approved && (decision.mode ?? undefined) === sent.mode;
    const isPlanOpen = Object.values(session.agentState?.requests ?? {}).some(({ tool }) => asksToLeavePlan(tool));
    if (isPlanOpen || hasChosenSince(pressed, session, decision.tool)) {
        // Plan mode may have been chosen here after the press. Another phone that learns of the approval only now would
        // end it, unless the choice is written once more. But if this answer has failed and another one counts, that one
        // may have come after the choice, and ends plan mode rightly.
        const isPlanChosen = session.modeChoices !== pressed.modeChoices && session.permissionMode === 'plan';
        if (isPlanChosen && (fate === 'sending' || (fate === 'failed' && isOwn)))
            sessionSetAgentModes(session.id, { permissionMode: 'plan' }, 'against an answer');
        return;
    }
    // After a lost connection the record may hold a newer choice, even of the same mode: another phone can have made it
    // since the press, or since it answered the request itself.
    const isNewChoice = mayHoldNewChoice(pressed, session) && !isOwnWrite(pressed, session);
    if (wasCut && (isOwn ? isNewChoice : !isLive)) return;
    const own = isOwn ? sent.mode : undefined;
    const next = asksToLeavePlan(decision.tool) ? (decision.mode ?? 'default') : own;
    if (next && offersPermissionMode(session.metadata, next))
        sessionSetAgentModes(session.id, { permissionMode: next }, wasCut ? 'following' : 'chosen');
}

/** Whether the answer would let the agent work in another mode than the one that somebody has chosen since the press. */
function undoesChoice(pressed: Session, requestId: string, mode: string | undefined): boolean {
    const session = sessionOf(pressed.id);
    if (!mode || !session || session.permissionMode === mode) return false;
    return hasChosenSince(pressed, session, ownEntry(pressed.agentState?.requests ?? {}, requestId)?.tool);
}

/** Answers a permission request. `sentAnswers` tells what becomes of the answer. */
export async function answerPermission(sessionId: string, requestId: string, reply: PermissionReply): Promise<void> {
    const { approved, mode, allowTools, decision } = reply.sent;
    const pressed = sessionOf(sessionId);
    await sendAnswer({
        sessionId,
        requestId,
        choice: reply.kind,
        send: () => (approved ? sessionAllow : sessionDeny)(sessionId, requestId, mode, allowTools, decision),
        isMeant: () => !pressed || !undoesChoice(pressed, requestId, mode),
        onDecided: (news) => followWithMode(pressed, requestId, reply, news),
    });
}
