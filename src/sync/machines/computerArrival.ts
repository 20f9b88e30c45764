import { isMachineOnline } from '../sessions/sessionState';
import { storage } from '../storage/storage';

function onlineMachineIds(): string[] {
    return Object.values(storage.getState().machines).flatMap((machine) =>
        isMachineOnline(machine) ? machine.id : [],
    );
}

/**
 * Begins to watch for a computer that is not online yet. What it gives tells whether one has come, as soon as it is
 * there, or once `lastLook` has ended.
 */
export function watchForComputer(): (lastLook: Promise<void>) => Promise<boolean> {
    const known = new Set(onlineMachineIds());
    const hasCome = () => onlineMachineIds().some((id) => !known.has(id));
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
