import { ownEntry } from '@/utils/values/ownEntry';
import { retirePermissionMode } from '../../agents/agentDefaults';
import { offersPermissionMode } from '../../agents/modeOptions';
import { messagePlanMode } from '../../sessions/messagePlanMode';
import type { NormalizedMessage } from '../../transcript/messageTypes';
import type { EngineContext } from '../engineContext';
import type { SessionStream } from './sessionStreams';

const sessionOf = ({ storage }: EngineContext, { sessionId }: SessionStream) =>
    ownEntry(storage.getState().sessions, sessionId);

/** Keeps in mind what further messages, or a new agent state, tell of the agent's plan mode. */
export function notePlanMode(
    engine: EngineContext,
    stream: SessionStream,
    messages: readonly NormalizedMessage[] = [],
): void {
    // What this device shows of its own has no number, and no place among the agent's records yet.
    const numbered = messages.filter(({ seq }) => seq !== undefined);
    stream.planMode = messagePlanMode(numbered, sessionOf(engine, stream)?.agentState ?? {}, stream.planMode);
}

/** By this one sees later whether somebody has chosen a mode on this device meanwhile. */
export const countChoices = (engine: EngineContext, stream: SessionStream) => sessionOf(engine, stream)?.modeChoices;

/**
 * The session takes the mode of an agent that has gone into plan mode, asks to leave it or was allowed to. Each of these
 * counts once: what somebody chooses afterwards stays. Of what was missed nobody knows whether the session's mode is newer,
 * and then it is the one with fewer rights.
 */
export function followPlanMode(
    engine: EngineContext,
    stream: SessionStream,
    isLive: boolean,
    choices = countChoices(engine, stream),
): void {
    const { planMode, followed } = stream;
    const session = sessionOf(engine, stream);
    if (!session || !planMode) return;
    const { step, callId, nextMode, sentMode } = planMode;
    if (step === followed?.step && callId === followed.callId) return;

    const shown = retirePermissionMode(session.permissionMode) ?? null;
    const { hasMoreOlder } = ownEntry(engine.storage.getState().sessionMessages, session.id) ?? {};
    const isNewer = shown !== null && (sentMode === undefined ? hasMoreOlder === false : shown !== sentMode);
    let next: string | undefined;
    if (step === 'asking' || (step === 'entered' && (isLive || !isNewer))) next = 'plan';
    if (step === 'left' && isLive && shown === 'plan' && (!followed || followed.choices === choices)) next = nextMode;
    if (next && next !== shown && choices === session.modeChoices && offersPermissionMode(session.metadata, next)) {
        engine.operations.setAgentModes(session.id, { permissionMode: next });
    }
    stream.followed = { step, callId, choices: countChoices(engine, stream) };
}
