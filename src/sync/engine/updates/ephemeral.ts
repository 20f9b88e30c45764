import { ownEntry } from '@/utils/values/ownEntry';
import type { Session } from '../../records';
import type { EngineContext } from '../engineContext';
import { isOnScreen } from '../lifecycle/sessionRefresh';
import { applySessions } from '../sessionWrites';
import { type ApiEphemeralActivityUpdate, ApiEphemeralUpdateSchema } from './apiTypes';

export function handleEphemeralUpdate(engine: EngineContext, payload: unknown): void {
    const parsed = ApiEphemeralUpdateSchema.safeParse(payload);
    if (!parsed.success) {
        console.error('Invalid ephemeral update received:', parsed.error.message);
        return;
    }
    const update = parsed.data;
    switch (update.type) {
        case 'activity': {
            const session = ownEntry(engine.storage.getState().sessions, update.id);
            engine.activity.addUpdate(update, session !== undefined && session.active !== update.active);
            return;
        }
        case 'machine-activity':
            void engine.machineNews.inLock(() => {
                const { machines, applyMachines } = engine.storage.getState();
                const machine = ownEntry(machines, update.id);
                const activeAt = timeOfSign(update.activeAt, engine.clock.now());
                if (machine) applyMachines([{ ...machine, active: update.active, activeAt }]);
                else requestUnknownMachine(engine, update.id);
            });
            return;
        case 'usage':
        case 'session-event':
            // Not needed here: the transcript contains the usage, and the system's push notifications tell of events.
            return;
        default:
            update satisfies never;
    }
}

/** A computer's clock that is further off than this is plainly wrong. */
const CLOCK_TOLERANCE_MS = 60_000;

/**
 * The time of a sign of life, which is sent as it happens. A time that is far off comes from a wrong clock, as after a
 * virtual machine has slept, and is replaced by the present. Otherwise the last signs of a session and of its computer
 * would lie far apart, and the session would seem to have ended before the computer went to sleep.
 */
function timeOfSign(told: number, now: number): number {
    return Math.abs(now - told) > CLOCK_TOLERANCE_MS ? now : told;
}

/**
 * Fetches the list once for each unknown computer: if that does not bring it, every further sign of life would ask in
 * vain.
 */
function requestUnknownMachine({ requestedIds, loops }: EngineContext, machineId: string): void {
    if (requestedIds.has(machineId)) return;
    requestedIds.add(machineId);
    loops.machines.invalidate();
}

/**
 * Writes signs of life to their sessions. Only `newest`, which has just come, may change whether a session is online.
 * The other updates have waited. If one of them contradicts its session, something newer has changed the session, and
 * the update is skipped. Its time could not tell this, because the clocks of relay and computers differ.
 */
export function flushActivityUpdates(
    engine: EngineContext,
    updates: ReadonlyMap<string, ApiEphemeralActivityUpdate>,
    newest?: ApiEphemeralActivityUpdate,
): void {
    const { sessions } = engine.storage.getState();
    const now = engine.clock.now();
    const changed: Session[] = [];
    const returned: string[] = [];
    for (const update of updates.values()) {
        const { id, active, activeAt, thinking } = update;
        const session = ownEntry(sessions, id);
        if (!session || (active !== session.active && update !== newest)) continue;
        if (active && !session.active && isOnScreen(engine, id)) returned.push(id);
        // The turn has ended, which not every agent's transcript tells.
        if (session.thinking && !thinking && isOnScreen(engine, id)) engine.operations.gitStatus.follow(id);
        const heardAt = timeOfSign(activeAt, now);
        changed.push({ ...session, active, activeAt: heardAt, thinking, thinkingAt: activeAt });
    }
    if (changed.length > 0) applySessions(engine, changed);
    // While the computer was offline, the state of the working copy could not be read.
    for (const id of returned) engine.operations.gitStatus.getSync(id).invalidate();
}
