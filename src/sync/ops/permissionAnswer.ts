import { t } from '@/text/t';
import { ownEntry } from '@/utils/values/ownEntry';
import type { Metadata } from '@/wire/metadata';
import { getAvailablePermissionModes } from '../agents/modeOptions';
import { sessionOf } from '../storage/sessionOf';
import { sessionSetAgentModes } from './agentModes';
import { sendAnswer } from './sentAnswers';
import { sessionAllow, sessionDeny } from './sessionCalls';

type Decision = Parameters<typeof sessionAllow>[4];

export interface PermissionReply {
    /** Which of the offered answers. */
    kind: string;
    /** What goes to the computer. */
    sent: { approved: boolean; mode?: string; allowTools?: string[]; decision?: Decision };
    /** The session's permission mode once this very answer is the decision. */
    modeAfter?: string;
}

const offersMode = (metadata: Metadata | null, mode: string): boolean =>
    getAvailablePermissionModes(metadata?.flavor, metadata, t).some(({ key, disabled }) => key === mode && !disabled);

/** Another phone may have been quicker, and its decision then counts: the mode follows what the computer wrote down. */
function followWithMode(sessionId: string, requestId: string, { sent, modeAfter }: PermissionReply): void {
    const session = sessionOf(sessionId);
    const decision = ownEntry(session?.agentState?.completedRequests ?? {}, requestId);
    if (!session || !modeAfter || decision?.status !== 'approved' || (decision.mode ?? undefined) !== sent.mode) return;
    if (offersMode(session.metadata, modeAfter)) sessionSetAgentModes(sessionId, { permissionMode: modeAfter });
}

/** Answers a permission request. What becomes of the answer is told by `sentAnswers`. */
export async function answerPermission(sessionId: string, requestId: string, reply: PermissionReply): Promise<void> {
    const { approved, mode, allowTools, decision } = reply.sent;
    await sendAnswer({
        sessionId,
        requestId,
        choice: reply.kind,
        send: () => (approved ? sessionAllow : sessionDeny)(sessionId, requestId, mode, allowTools, decision),
        onDecided: () => followWithMode(sessionId, requestId, reply),
    });
}
