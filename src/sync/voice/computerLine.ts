import { appLifecycle } from '@/platform/app/appLifecycle';
import { ownEntry } from '@/utils/values/ownEntry';
import { isMachineOnline } from '../sessions/sessionState';
import { storage } from '../storage/storage';
import { isPutAway } from './isPutAway';

/** A computer that changes its network is back in a moment. For so long it is waited for. */
const AWAY_MS = 20_000;

function isAway(machineId: string): boolean {
    const machine = ownEntry(storage.getState().machines, machineId);
    return machine !== undefined && !isMachineOnline(machine);
}

/** Until the computer is there, or it is not worth waiting any more. */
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

/** A phone that lets the app sleep cuts the line as well, and the app may learn of it only after the call has failed. */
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
