import { ownEntry } from '@/utils/values/ownEntry';
import { retirePermissionMode } from '../../agents/agentDefaults';
import { offersPermissionMode } from '../../agents/modeOptions';
import { sentAnswers } from '../../ops/sentAnswers';
import { messagePlanMode } from '../../sessions/messagePlanMode';
import type { NormalizedMessage } from '../../transcript/messageTypes';
import type { EngineContext } from '../engineContext';
import { isOnScreen } from '../lifecycle/sessionRefresh';
import type { SessionStream } from './sessionStreams';

const sessionOf = ({ storage }: EngineContext, { sessionId }: SessionStream) =>
    ownEntry(storage.getState().sessions, sessionId);

/** Keeps in mind what further messages and the requests of this moment tell of the agent's plan mode. */
export function notePlanMode(
    engine: EngineContext,
    stream: SessionStream,
    messages: readonly NormalizedMessage[] = [],
    isPushed = false,
): void {
    const before = stream.planMode;
    const session = sessionOf(engine, stream);
    // What this device shows of its own has no number, and no place among the agent's records yet.
    const numbered = messages.filter(({ seq }) => seq !== undefined);
    const planMode = messagePlanMode(numbered, session?.agentState ?? {}, before);
    stream.planMode = planMode;
    // The record and the requests come together, so that a mode which it has later was chosen later.
    if (planMode.callId !== before?.callId) stream.modeWhenAsked = undefined;
    if (planMode.askedAt !== before?.askedAt) stream.modeWhenAsked = session?.metadata?.permissionMode ?? null;
    if (planMode.step === before?.step && planMode.callId === before.callId) return;
    stream.isPlanModeLive = isPushed || (planMode.seq ?? 0) >= (stream.liveFrom ?? Number.POSITIVE_INFINITY);
}

/** Somebody looks at the session: what they choose from now on is newer than all that was missed. */
export function beginVisit(engine: EngineContext, stream: SessionStream): void {
    stream.choicesAtVisit = sessionOf(engine, stream)?.modeChoices;
}

/**
 * The session takes the mode of an agent that has gone into plan mode, asks to leave it or was allowed to. Each of these
 * counts once: what somebody chooses afterwards stays. What was missed waits for a visit. Nobody knows whether the session's
 * mode is newer than that, and in doubt it has fewer rights.
 */
export function followPlanMode(engine: EngineContext, stream: SessionStream): void {
    notePlanMode(engine, stream);
    const { planMode, followed, isPlanModeLive: isLive } = stream;
    const session = sessionOf(engine, stream);
    if (!session || !planMode || !(isLive || isOnScreen(engine, session.id))) return;
    const { step, callId, requestId = '', nextMode, sentMode } = planMode;
    if (step === followed?.step && callId === followed.callId) return;
    stream.followed = { step, callId };
    const recorded = retirePermissionMode(session.metadata?.permissionMode) ?? null;
    const isChosenSince =
        step === 'asking' && ![recorded, undefined].includes(retirePermissionMode(stream.modeWhenAsked));
    if (isChosenSince || (!isLive && stream.choicesAtVisit !== session.modeChoices)) return;

    const { hasMoreOlder } = ownEntry(engine.storage.getState().sessionMessages, session.id) ?? {};
    const isNewer = recorded !== null && (sentMode === undefined ? hasMoreOlder === false : recorded !== sentMode);
    let next: string | undefined;
    if (step === 'asking' || (step === 'entered' && (isLive || !isNewer))) next = 'plan';
    // Another mode was chosen since. And whoever has answered here knows what was chosen since the press.
    const isPlanning = session.permissionMode === 'plan' && !sentAnswers.of(session.id, requestId);
    if (step === 'left' && isLive && isPlanning) next = nextMode;
    if (next && next !== session.permissionMode && offersPermissionMode(session.metadata, next)) {
        engine.operations.setAgentModes(session.id, { permissionMode: next });
    }
}
