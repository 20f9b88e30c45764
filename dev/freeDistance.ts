import { createServer } from 'node:net';

function isFree(port: number, host?: string): Promise<boolean> {
    return new Promise((resolve) => {
        const probe = createServer();
        probe.once('error', () => resolve(false));
        probe.listen(port, host, () => probe.close(() => resolve(true)));
    });
}

/**
 * Tries both kinds: on some systems a port is free on localhost although another program has it for the whole network.
 */
const isWhollyFree = async (port: number) => (await isFree(port)) && (await isFree(port, 'localhost'));

/**
 * Returns the smallest number that can be added to all wanted ports so that each is free. The ports move together: a
 * browser stores the account by the app's address, and with that address it has to find the same relay again.
 */
export async function freeDistance(wanted: readonly number[]): Promise<number> {
    let distance = 0;
    for (let at = 0; at < wanted.length; at++) {
        if (await isWhollyFree(wanted[at]! + distance)) continue;
        distance++;
        at = -1;
    }
    return distance;
}
