import { once } from 'node:events';
import { createServer } from 'node:net';
import { expect, onTestFinished, test } from 'vitest';
import { freeDistance } from './freeDistance';

async function take(port = 0): Promise<number> {
    const server = createServer().listen(port, '127.0.0.1');
    onTestFinished(() => void server.close());
    await once(server, 'listening');
    return (server.address() as { port: number }).port;
}

test('two ports move together, whichever of them is taken', async () => {
    const first = await take();
    const second = await take();
    const [one, other] = [await freeDistance([first, second + 1]), await freeDistance([first + 1, second])];
    expect(Math.min(one, other)).toBeGreaterThan(0);
    await Promise.all([take(first + one), take(second + 1 + one)]);
});
