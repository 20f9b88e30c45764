import { createServer } from 'node:net';

function isFree(port: number): Promise<boolean> {
    return new Promise((resolve) => {
        const probe = createServer();
        probe.once('error', () => resolve(false));
        // Without a host, as the app's development server listens.
        probe.listen(port, () => probe.close(() => resolve(true)));
    });
}

/** The wanted port, or the next free one after it, said aloud. */
export async function freePort(wanted: number, what: string): Promise<number> {
    let port = wanted;
    while (!(await isFree(port))) port++;
    if (port !== wanted) console.log(`Port ${wanted} is taken; ${what} uses ${port}.`);
    return port;
}
