import { appLifecycle } from '@/platform/app/appLifecycle';
import { ownEntry } from '@/utils/values/ownEntry';
import { isMachineOnline } from '../sessions/sessionState';
import { storage } from '../storage/storage';
import { isPutAway } from './isPutAway';

/** How long to wait for a computer that is offline: one that changes its network is back in a moment. */
const AWAY_MS = 20_000;

function isAway(machineId: string): boolean {
    const machine = ownEntry(storage.getState().machines, machineId);
    return machine !== undefined && !isMachineOnline(machine);
}

/** Resolves once the computer is online, or once it is not worth waiting any more. */
export function untilThere(machineId: string): Promise<void> {
    if (!isAway(machineId)) return Promise.resolve();
    return new Promise((resolve) => {
        const end = () => {
            stopListening();
            clearTimeout(timer);
            resolve();
        };
        const stopListening = storage.subscribe(() => isAway(machineId) || end());
        const timer = setTimeout(end, AWAY_MS);
    });
}

/**
 * Watches the connection to a computer during a call, to tell afterwards whether the call may have been cut off. The
 * app in the background counts too: there the phone may cut the connection, and the app may learn of it only after the
 * call has failed.
 */
export function watchLine(machineId: string) {
    const isCut = () => storage.getState().socketStatus !== 'connected' || isPutAway() || isAway(machineId);
    let wasCut = isCut();
    const notice = () => {
        wasCut ||= isCut();
    };
    const listeners = [storage.subscribe(notice), appLifecycle.subscribe(notice)];
    return {
        wasCut: () => wasCut,
        end: () => {
            for (const stopListening of listeners) stopListening();
        },
    };
}
