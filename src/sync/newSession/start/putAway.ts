import { engineAccess } from '../../engineAccess';
import { machineStopSession } from '../../ops/machineCalls';
import { endAgent } from '../../ops/runningAgent';
import { sessionKill } from '../../ops/sessionCalls';
import { sessionArchive } from '../../ops/sessionRemoval';
import { untilOnline } from '../../storage/signOfLife';
import type { StartPlan } from './startPlan';

/**
 * Stops a session that was made for a start and is no longer wanted. Resolves to whether it has ended: a session that
 * could only be archived may go on working.
 */
export type PutAway = (plan: StartPlan, sessionId: string) => Promise<boolean>;

/** Tries one way to stop the session after the other, until one works. */
export const stopInAnyWay: PutAway = async ({ machine }, sessionId) => {
    if ((await machineStopSession(machine.id, sessionId)).success) return true;
    if ((await sessionKill(sessionId)).success) return true;
    await sessionArchive(sessionId);
    return false;
};

/** Stops the session in the way that its harness needs, and then refreshes the lists, which drop it. */
export const stopAndRefresh: PutAway = async (plan, sessionId) => {
    const { ensureSessionReady, refreshSessions } = engineAccess();
    let hasEnded: boolean;
    if (plan.harness === 'kez') {
        // A Kez session ends only by a call to itself. This needs the session's key, which comes with the list of
        // sessions, and its agent, which comes up some seconds later.
        await ensureSessionReady(sessionId).catch(() => {});
        await untilOnline(sessionId);
        const { success, message } = await endAgent(sessionId);
        hasEnded = success;
        if (!success) console.error('[spawn] The abandoned Ombrix Agent session could not be put away:', message);
    } else {
        hasEnded = await stopInAnyWay(plan, sessionId);
    }
    await refreshSessions().catch(() => {});
    return hasEnded;
};
