import { Encryption } from '@/encryption/encryption';
import { sodium } from '@/platform/cryptography/sodium';
import { clearPersistence } from '@/sync/storage/persistence';
import { Dice } from './dice';
import { VirtualTime } from './virtualTime';

/** The secret of the account that all simulations use. */
export const ACCOUNT_SECRET = new Uint8Array(32).fill(9);

/**
 * Plays a course in virtual time, on devices that have stored nothing yet. Restores real time and `fetch` afterwards.
 */
export async function onStage<Result>(
    seed: number,
    play: (encryption: Encryption, dice: Dice, time: VirtualTime) => Promise<Result>,
): Promise<Result> {
    await sodium.ready;
    const encryption = await Encryption.create(ACCOUNT_SECRET);
    const dice = new Dice(seed);
    const time = new VirtualTime(() => dice.random());
    const realFetch = globalThis.fetch;
    clearPersistence();
    time.install();
    try {
        return await play(encryption, dice, time);
    } finally {
        time.uninstall();
        globalThis.fetch = realFetch;
    }
}
