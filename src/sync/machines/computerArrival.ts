import { isMachineOnline } from '../sessions/sessionState';
import { storage } from '../storage/storage';

const AWAY = -1;
const NOT_LISTED = -2;

/** By the id of each daemon which start of it is there, or `AWAY`. Null before the relay has listed them. */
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
 * Begins to watch for a computer that comes into the account, or once more, as one does that was paired anew. What it
 * gives tells whether one has come, as soon as it is there, or once `lastLook` has ended.
 */
export function watchForComputer(): (lastLook: Promise<void>) => Promise<boolean> {
    let known = listedDaemons();
    const hasCome = () => {
        const listed = listedDaemons();
        if (!listed) return false;
        // What the first list brings may have been there for long.
        known ??= listed;
        // A new one may be listed as away until it has given a sign of life.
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
