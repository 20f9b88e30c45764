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
    /** Which of the offered answers. */
    kind: string;
    /** What goes to the computer. */
    sent: { approved: boolean; mode?: string; allowTools?: string[]; decision?: Decision };
}

/** Whether somebody has chosen a mode since, on this device or on another one, or the agent plans anew. */
function hasChosenSince(pressed: Session, { modeChoices, metadata, agentState }: Session, tool?: string): boolean {
    if (Object.values(agentState?.requests ?? {}).some(({ tool }) => asksToLeavePlan(tool))) return true;
    // A choice made here may have reached the record only now, and so may the mode of the plan that was answered.
    const known = [
        pressed.permissionMode,
        pressed.metadata?.permissionMode,
        asksToLeavePlan(tool) ? 'plan' : undefined,
    ];
    return modeChoices !== pressed.modeChoices || !known.includes(metadata?.permissionMode);
}

/** Whether all that was written since the press is the mode that was chosen here before it. */
function isOwnWrite(pressed: Session, { metadata, metadataVersion }: Session): boolean {
    const isPending = pressed.unwrittenModes?.permissionMode !== undefined;
    const isNext = metadataVersion === pressed.metadataVersion + 1;
    return isPending && isNext && metadata?.permissionMode === pressed.permissionMode;
}

/** Another phone may have been quicker, and its decision then counts: the mode follows what the computer wrote down. */
function followWithMode(
    pressed: Session | undefined,
    requestId: string,
    { sent }: PermissionReply,
    { wasCut, isLive }: DecisionNews,
): void {
    const session = pressed && sessionOf(pressed.id);
    const decision = ownEntry(session?.agentState?.completedRequests ?? {}, requestId);
    if (!session || decision?.status !== 'approved') return;
    if (hasChosenSince(pressed, session, decision.tool)) {
        // Another phone hears only now that the plan may be left, and would take that for newer than a plan chosen here.
        const isPlanChosen = session.modeChoices !== pressed.modeChoices && session.permissionMode === 'plan';
        if (isPlanChosen) sessionSetAgentModes(session.id, { permissionMode: 'plan' }, 'against an answer');
        return;
    }
    const isOwn = sent.approved && (decision.mode ?? undefined) === sent.mode;
    // Another phone may have chosen the same plan again, since the press or since it has decided itself.
    const isNewChoice = mayHoldNewChoice(pressed, session) && !isOwnWrite(pressed, session);
    if (wasCut && (isOwn ? isNewChoice : !isLive)) return;
    const own = isOwn ? sent.mode : undefined;
    const next = asksToLeavePlan(decision.tool) ? (decision.mode ?? 'default') : own;
    if (next && offersPermissionMode(session.metadata, next))
        sessionSetAgentModes(session.id, { permissionMode: next }, wasCut ? 'following' : 'chosen');
}

/** Answers a permission request. What becomes of the answer is told by `sentAnswers`. */
export async function answerPermission(sessionId: string, requestId: string, reply: PermissionReply): Promise<void> {
    const { approved, mode, allowTools, decision } = reply.sent;
    const pressed = sessionOf(sessionId);
    await sendAnswer({
        sessionId,
        requestId,
        choice: reply.kind,
        send: () => (approved ? sessionAllow : sessionDeny)(sessionId, requestId, mode, allowTools, decision),
        onDecided: (news) => followWithMode(pressed, requestId, reply, news),
    });
}
