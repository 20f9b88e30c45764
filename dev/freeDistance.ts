import { createServer } from 'node:net';

function isFree(port: number, host?: string): Promise<boolean> {
    return new Promise((resolve) => {
        const probe = createServer();
        probe.once('error', () => resolve(false));
        probe.listen(port, host, () => probe.close(() => resolve(true)));
    });
}

/** Some systems give out a port of this computer although a program that hears the whole network has it. */
const isWhollyFree = async (port: number) => (await isFree(port)) && (await isFree(port, 'localhost'));

/**
 * How many ports beyond the wanted ones all of them are free. They move together, so that what a browser keeps for the
 * app's address goes on meeting the same relay.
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
