import { engineAccess } from '../../engineAccess';
import { machineStopSession } from '../../ops/machineCalls';
import { endAgent } from '../../ops/runningAgent';
import { sessionKill } from '../../ops/sessionCalls';
import { sessionArchive } from '../../ops/sessionRemoval';
import { untilOnline } from '../../storage/signOfLife';
import type { StartPlan } from './startPlan';

/**
 * Stops a session that was made for a start and is no longer wanted, and then refreshes the lists, which drop it.
 * Resolves to whether it has ended: a session that could only be archived may go on working.
 */
export async function putAway({ harness, machine }: StartPlan, sessionId: string): Promise<boolean> {
    const hasEnded = await (harness === 'kez' ? stopKez(sessionId) : stopInAnyWay(machine.id, sessionId));
    await engineAccess()
        .refreshSessions()
        .catch(() => {});
    return hasEnded;
}

/**
 * A Kez session ends only by a call to itself. This needs the session's key, which comes with the list of sessions, and
 * its agent, which comes up some seconds later.
 */
async function stopKez(sessionId: string): Promise<boolean> {
    const { ensureSessionReady, wasOpened } = engineAccess();
    await ensureSessionReady(sessionId).catch(() => {});
    await untilOnline(sessionId);
    if (wasOpened(sessionId)) return false;
    const { success, message } = await endAgent(sessionId);
    if (!success) console.error('[spawn] The abandoned Ombrix Agent session could not be put away:', message);
    return success;
}

/** Tries one way after the other, until one works. */
async function stopInAnyWay(machineId: string, sessionId: string): Promise<boolean> {
    if ((await machineStopSession(machineId, sessionId)).success) return true;
    if ((await sessionKill(sessionId)).success) return true;
    await sessionArchive(sessionId);
    return false;
}
