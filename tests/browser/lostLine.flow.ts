import { expect, it } from 'vitest';
import { openSession, receivedBy } from './support/sessionScreen';
import { openStage } from './support/stage';

const stage = await openStage();
const { relay, computer, testAccount } = stage.local;
const session = await computer.startSession();
const screen = await openSession(stage, session);

it('hears afterwards what was said while the connection was lost', async () => {
    await session.tell({ type: 'message', message: 'Said in the light' });
    await screen.text('Said in the light').waitFor();
    relay.faults.set({ kind: 'connection', at: testAccount!.account.id, action: 'dropWithoutRecovery' });
    await session.tell({ type: 'message', message: 'Said in the dark' });
    await screen.text('Said in the dark').waitFor();
});

it('sends a message once that the relay could not take before the app was left', async () => {
    const heal = relay.faults.set({ kind: 'status', at: 'POST /v3/sessions/{id}/messages', status: 503 });
    const refused = screen.page.waitForResponse((response) => response.status() === 503);
    await screen.send('On my way');
    await refused;
    await screen.play('setAppState', 'background');
    heal();
    await screen.play('setAppState', 'active');
    await expect.poll(async () => (await receivedBy(session)).map(({ text }) => text)).toEqual(['On my way']);
    expect(await screen.text('On my way').count()).toBe(1);
});
