import { isMachineOnline } from '../sessions/sessionState';
import { storage } from '../storage/storage';

const AWAY = -1;
const NOT_LISTED = -2;

/**
 * Each listed computer's daemon state version, by its id, or `AWAY` if it is offline. The version rises with each start
 * of the daemon. Null before the relay has listed the computers.
 */
function listedDaemons(): Map<string, number> | null {
    const { machines, machinesLoaded } = storage.getState();
    if (!machinesLoaded) return null;
    return new Map(
        Object.values(machines).map((machine) => [
            machine.id,
            isMachineOnline(machine) ? machine.daemonStateVersion : AWAY,
        ]),
    );
}

/**
 * Begins to watch for a computer that joins the account, also a known one that is paired again. The returned function
 * resolves to true as soon as one has come, or to false if none has when `lastLook` ends.
 */
export function watchForComputer(): (lastLook: Promise<void>) => Promise<boolean> {
    let known = listedDaemons();
    const hasCome = () => {
        const listed = listedDaemons();
        if (!listed) return false;
        // The computers of the first list may have been there for long.
        known ??= listed;
        // A new computer counts even if it is listed as offline, as it is until its first sign of life.
        for (const [id, start] of listed) if (start > (known.get(id) ?? NOT_LISTED)) return true;
        return false;
    };
    return (lastLook) =>
        new Promise((resolve) => {
            const settle = (isThere: boolean) => {
                unsubscribe();
                resolve(isThere);
            };
            const unsubscribe = storage.subscribe(() => hasCome() && settle(true));
            if (hasCome()) settle(true);
            else void lastLook.then(() => settle(hasCome()));
        });
}
