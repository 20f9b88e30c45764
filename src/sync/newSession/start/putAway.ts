import { engineAccess } from '../../engineAccess';
import { machineStopSession } from '../../ops/machineCalls';
import { sessionKill } from '../../ops/sessionCalls';
import { sessionArchive } from '../../ops/sessionRemoval';
import type { StartPlan } from './startPlan';

/** Stops a session that was made for a start and that nobody wants any more. */
export type PutAway = (plan: StartPlan, sessionId: string) => Promise<void>;

/** One way after the other, until one has worked. */
export const stopInAnyWay: PutAway = async ({ machine }, sessionId) => {
    if ((await machineStopSession(machine.id, sessionId)).success) return;
    if ((await sessionKill(sessionId)).success) return;
    await sessionArchive(sessionId);
};

/** As the harness wants it, and then it leaves the lists. */
export const stopAndRefresh: PutAway = async (plan, sessionId) => {
    const { ensureSessionReady, refreshSessions } = engineAccess();
    if (plan.harness === 'kez') {
        // Only the session itself can be asked, and its key comes with the list.
        await ensureSessionReady(sessionId).catch(() => {});
        const { success, message } = await sessionKill(sessionId);
        if (!success) console.error('[spawn] The abandoned Ombrix Agent session could not be put away:', message);
    } else {
        await stopInAnyWay(plan, sessionId);
    }
    await refreshSessions().catch(() => {});
};
