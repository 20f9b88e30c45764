import { engineAccess } from '../../engineAccess';
import { machineStopSession } from '../../ops/machineCalls';
import { endAgent } from '../../ops/runningAgent';
import { sessionKill } from '../../ops/sessionCalls';
import { sessionArchive } from '../../ops/sessionRemoval';
import { untilOnline } from '../../storage/signOfLife';
import type { StartPlan } from './startPlan';

/**
 * Stops a session that was made for a start and that nobody wants any more. Whether it has ended: one that is only
 * archived may work on.
 */
export type PutAway = (plan: StartPlan, sessionId: string) => Promise<boolean>;

/** One way after the other, until one has worked. */
export const stopInAnyWay: PutAway = async ({ machine }, sessionId) => {
    if ((await machineStopSession(machine.id, sessionId)).success) return true;
    if ((await sessionKill(sessionId)).success) return true;
    await sessionArchive(sessionId);
    return false;
};

/** As the harness wants it, and then it leaves the lists. */
export const stopAndRefresh: PutAway = async (plan, sessionId) => {
    const { ensureSessionReady, refreshSessions } = engineAccess();
    let hasEnded: boolean;
    if (plan.harness === 'kez') {
        // Only the session itself can be asked: its key comes with the list, and its agent some seconds later.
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
