import { defined } from '@/utils/values/defined';
import { isKezMetadataV1 } from '../agents/kezMetadata';
import type { AgentModeKey, AgentModes } from '../records';
import { asksToLeavePlan } from '../sessions/messagePlanMode';
import { markAgentModePushPending } from '../storage/pushPending';
import { sessionOf } from '../storage/sessionOf';
import { storage } from '../storage/storage';
import { kezComposerSetMode } from './kezComposer';
import { sentAnswers } from './sentAnswers';
import { scheduleSessionWrite } from './sessionWriter';

/** What somebody has chosen for the session. */
export function chosenAgentModes(sessionId: string): Partial<Record<AgentModeKey, string>> {
    const { permissionMode, modelMode, effortLevel } = sessionOf(sessionId) ?? {};
    return defined({
        permissionMode: permissionMode || undefined,
        modelMode: modelMode || undefined,
        effortLevel: effortLevel || undefined,
    });
}

/**
 * The screens show the choice at once; the session's computer and the other devices learn of it through the metadata. One
 * that only follows what was answered elsewhere yields to whatever was written since.
 */
export function sessionSetAgentModes(sessionId: string, modes: AgentModes, isFollowing = false): void {
    const session = sessionOf(sessionId);
    if (!session) return;
    if (isKezMetadataV1(session.metadata)) {
        kezComposerSetMode(sessionId, modes);
        return;
    }
    const isAnswering = Object.entries(session.agentState?.requests ?? {}).some(
        ([id, { tool }]) => asksToLeavePlan(tool) && sentAnswers.of(sessionId, id),
    );
    const unwrittenModes = markAgentModePushPending(session, modes, { isFollowing, isAnswering });
    const modeChoices = (session.modeChoices ?? 0) + 1;
    const counted = modes.permissionMode !== undefined && { modeChoices };
    storage.getState().updateSessionAgentModes(sessionId, { ...defined(modes), unwrittenModes, ...counted });
    scheduleSessionWrite(sessionId, 0);
}
