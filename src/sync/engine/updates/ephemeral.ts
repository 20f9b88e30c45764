import { ownEntry } from '@/utils/values/ownEntry';
import type { Session } from '../../records';
import type { EngineContext } from '../engineContext';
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
            // Usage comes with the transcript, and notifications with the system's push.
            return;
        default:
            update satisfies never;
    }
}

/** Further from ours, a computer's clock is plainly wrong. */
const CLOCK_TOLERANCE_MS = 60_000;

/**
 * A sign of life is told as it happens. By a clock that is hours off, as after a virtual machine has slept, the last one
 * of a session would be far from that of its computer, and the session would seem to have ended before the lid was closed.
 */
function timeOfSign(told: number, now: number): number {
    return Math.abs(now - told) > CLOCK_TOLERANCE_MS ? now : told;
}

/** Once for each: if the list does not bring it, every further sign of life would ask in vain. */
function requestUnknownMachine({ requestedIds, loops }: EngineContext, machineId: string): void {
    if (requestedIds.has(machineId)) return;
    requestedIds.add(machineId);
    loops.machines.invalidate();
}

/**
 * The clocks of relay and computers differ, so whether a session is online goes by the order in which it is told here.
 * What waited agreed with the session when it came: if it does not now, something newer was told since.
 */
export function flushActivityUpdates(
    engine: EngineContext,
    updates: ReadonlyMap<string, ApiEphemeralActivityUpdate>,
    newest?: ApiEphemeralActivityUpdate,
): void {
    const { sessions, currentViewingSessionId } = engine.storage.getState();
    const now = engine.clock.now();
    const changed: Session[] = [];
    let isViewedBack = false;
    for (const update of updates.values()) {
        const { id, active, activeAt, thinking } = update;
        const session = ownEntry(sessions, id);
        if (!session || (active !== session.active && update !== newest)) continue;
        if (active && !session.active && id === currentViewingSessionId) isViewedBack = true;
        const heardAt = timeOfSign(activeAt, now);
        changed.push({ ...session, active, activeAt: heardAt, thinking, thinkingAt: activeAt });
    }
    if (changed.length > 0) applySessions(engine, changed);
    // While its computer was away, nobody could tell the state of its working copy.
    if (isViewedBack && currentViewingSessionId && engine.appState === 'active') {
        engine.operations.gitStatus.getSync(currentViewingSessionId).invalidate();
    }
}
