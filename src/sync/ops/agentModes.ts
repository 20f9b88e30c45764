import { defined } from '@/utils/values/defined';
import { isKezMetadataV1 } from '../agents/kezMetadata';
import type { AgentModeKey, AgentModes, ModeMeaning, Session } from '../records';
import { asksToLeavePlan } from '../sessions/messagePlanMode';
import { markAgentModePushPending } from '../storage/pushPending';
import { sessionOf } from '../storage/sessionOf';
import { storage } from '../storage/storage';
import { kezComposerSetMode } from './kezComposer';
import { sentAnswers } from './sentAnswers';
import { scheduleSessionWrite } from './sessionWriter';

/** The session's modes, without those that nobody has chosen. */
export function chosenAgentModes(sessionId: string): Partial<Record<AgentModeKey, string>> {
    const { permissionMode, modelMode, effortLevel } = sessionOf(sessionId) ?? {};
    return defined({
        permissionMode: permissionMode || undefined,
        modelMode: modelMode || undefined,
        effortLevel: effortLevel || undefined,
    });
}

/** Whether the agent asks to leave plan mode and an answer to that is on its way. */
const isAnsweringPlan = ({ id, agentState }: Session) =>
    Object.entries(agentState?.requests ?? {}).some(
        ([requestId, { tool }]) => asksToLeavePlan(tool) && sentAnswers.of(id, requestId),
    );

/** The screens show the choice at once; the session's computer and the other devices learn of it through the metadata. */
export function sessionSetAgentModes(sessionId: string, modes: AgentModes, meaning: ModeMeaning = 'chosen'): void {
    const session = sessionOf(sessionId);
    if (!session) return;
    if (isKezMetadataV1(session.metadata)) {
        kezComposerSetMode(sessionId, modes);
        return;
    }
    const isChosenAgainst = meaning === 'chosen' && isAnsweringPlan(session);
    const unwrittenModes = markAgentModePushPending(session, modes, isChosenAgainst ? 'against an answer' : meaning);
    const modeChoices = (session.modeChoices ?? 0) + 1;
    const counted = modes.permissionMode !== undefined && { modeChoices };
    storage.getState().updateSessionAgentModes(sessionId, { ...defined(modes), unwrittenModes, ...counted });
    scheduleSessionWrite(sessionId, 0);
}
