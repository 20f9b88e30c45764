import { once } from 'node:events';
import { createServer, Server } from 'node:net';
import { expect, onTestFinished, test, vi } from 'vitest';
import { freeDistance } from './freeDistance';

async function take(port = 0): Promise<number> {
    const server = createServer().listen(port, '127.0.0.1');
    onTestFinished(() => void server.close());
    await once(server, 'listening');
    return (server.address() as { port: number }).port;
}

/**
 * On a Mac a program gets a port for the whole network though another one has it on 127.0.0.1, and "localhost" is ::1,
 * where that one is not either.
 */
function playMac(): void {
    const { listen } = Server.prototype;
    const play = vi.spyOn(Server.prototype, 'listen').mockImplementation(function (this: Server, ...given: unknown[]) {
        const [port, host, ready] = given as [number, string | undefined, () => void];
        return Reflect.apply(listen, this, [host === '127.0.0.1' ? port : 0, host, ready]);
    });
    onTestFinished(() => play.mockRestore());
}

test.each(['Linux', 'Mac'])('two ports move together, whichever of them is taken, on a %s', async (system) => {
    if (system === 'Mac') playMac();
    const first = await take();
    const second = await take();
    const [one, other] = [await freeDistance([first, second + 1]), await freeDistance([first + 1, second])];
    expect(Math.min(one, other)).toBeGreaterThan(0);
    await Promise.all([take(first + one), take(second + 1 + one)]);
});
