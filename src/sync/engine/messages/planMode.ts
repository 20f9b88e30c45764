import { ownEntry } from '@/utils/values/ownEntry';
import { offersPermissionMode } from '../../agents/modeOptions';
import type { EngineContext } from '../engineContext';
import { isOnScreen } from '../lifecycle/sessionRefresh';
import type { PlanModeSource } from './planModeWatch';
import type { SessionStream } from './sessionStreams';

/** Lets the session's mode follow an agent that has gone into plan mode, asks to leave it or was allowed to. */
export function followPlanMode(
    engine: EngineContext,
    { sessionId, planMode }: SessionStream,
    source: PlanModeSource = 'page',
): void {
    const { sessions, sessionMessages } = engine.storage.getState();
    const session = ownEntry(sessions, sessionId);
    if (!session) return;
    planMode.note(session, [], source);
    const hasWholeTranscript = ownEntry(sessionMessages, sessionId)?.hasMoreOlder === false;
    const next = planMode.follow(session, isOnScreen(engine, sessionId), hasWholeTranscript);
    if (next && next !== session.permissionMode && offersPermissionMode(session.metadata, next)) {
        engine.operations.setAgentModes(sessionId, { permissionMode: next }, next === 'plan' ? 'chosen' : 'following');
    }
}

/**
 * Follows the agent's plan mode after the transcript was loaded. It waits for the session list first, because only the
 * transcript and the session's record together tell whether a request was decided since, or another mode chosen.
 */
export async function activatePreloadedPlanMode(engine: EngineContext, stream: SessionStream): Promise<void> {
    await engine.loops.sessions.awaitQueue();
    followPlanMode(engine, stream);
    stream.planMode.endOpening();
}
