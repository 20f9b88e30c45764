import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, expect, it } from 'vitest';
import { openPairing } from '../../dev/computer/pairing';
import { button } from './support/controls';
import { openStage } from './support/stage';

const { local, app, openSignedIn } = await openStage({ seed: 3 });

/** A page that holds the app in a frame, as an agent may serve it on the same computer. */
async function servePageAround(address: string): Promise<string> {
    const server = createServer((_, response) => {
        response.setHeader('content-type', 'text/html');
        response.end(`<h1>You have won</h1><iframe src="${address}" width="400" height="700"></iframe>`);
    });
    await new Promise<void>((done) => server.listen(0, '127.0.0.1', done));
    afterAll(() => {
        server.closeAllConnections();
        server.close();
    });
    return `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
}

it('in a frame of another page nobody is signed in, and nothing there reaches the account', async () => {
    const phone = await openSignedIn();
    const { link } = await openPairing(local.computer);
    const pairing = `${app.url}/terminal?${link.split('?')[1]}`;
    const readStored = () => phone.page.evaluate(() => JSON.stringify(Object.entries(localStorage).sort()));
    await phone.page.goto(pairing);
    await button(phone.page, 'Accept Connection').waitFor();
    // The first start of the app notes this one last.
    await expect.poll(readStored).toContain('changelog-last-viewed');
    const stored = await readStored();

    const other = await phone.context.newPage();
    await other.goto(await servePageAround(pairing));
    const framed = other.frames()[1]!;
    await framed.getByText(/^(Connect my computer|Accept Connection)$/).waitFor();
    expect(await framed.getByText('Accept Connection').count()).toBe(0);
    // An account that is created inside the frame ends with the frame.
    await framed.getByRole('button', { name: 'Connect my computer' }).click();
    await framed.getByText('Accept Connection').waitFor();
    expect(await readStored()).toBe(stored);
    await phone.close();
});
