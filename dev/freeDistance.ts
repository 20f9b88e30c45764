import { createServer } from 'node:net';

function isFree(port: number, host?: string): Promise<boolean> {
    return new Promise((resolve) => {
        const probe = createServer();
        probe.once('error', () => resolve(false));
        probe.listen(port, host, () => probe.close(() => resolve(true)));
    });
}

/**
 * Tries every kind, because on some systems a port is free in one although another program has it in another: for the
 * whole network, at the address of the relay, and on "localhost", which may be ::1.
 */
async function isWhollyFree(port: number): Promise<boolean> {
    for (const host of [undefined, '127.0.0.1', 'localhost']) if (!(await isFree(port, host))) return false;
    return true;
}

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
