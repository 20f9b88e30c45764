import { isMachineOnline } from '../sessions/sessionState';
import { storage } from '../storage/storage';

/** By the id of each daemon that is there, which start of it this is. Null before the relay has listed them. */
function daemonsOnline(): Map<string, number> | null {
    const { machines, machinesLoaded } = storage.getState();
    if (!machinesLoaded) return null;
    return new Map(
        Object.values(machines)
            .filter(isMachineOnline)
            .map(({ id, daemonStateVersion }) => [id, daemonStateVersion]),
    );
}

/**
 * Begins to watch for a computer that comes into the account, or once more, as one does that was paired anew. What it
 * gives tells whether one has come, as soon as it is there, or once `lastLook` has ended.
 */
export function watchForComputer(): (lastLook: Promise<void>) => Promise<boolean> {
    let known = daemonsOnline();
    const hasCome = () => {
        const online = daemonsOnline();
        if (!online) return false;
        // What the first list brings may have been there for long.
        known ??= online;
        for (const [id, start] of online) if (start > (known.get(id) ?? -1)) return true;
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
