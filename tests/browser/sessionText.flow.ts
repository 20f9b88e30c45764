import { expect, it } from 'vitest';
import type { Harness } from '@/constants/harnesses';
import { cutOff } from './support/relayOutage';
import { openSession, receivedBy } from './support/sessionScreen';
import { openStage } from './support/stage';

const stage = await openStage({ seed: 13 });
const { computer, relay } = stage.local;
const POSTS = 'POST /v3/sessions/{id}/messages';

// Claude Code's draft stays on the device, and that of Kez is shared with the computer.
it.each<Harness>(['claude', 'kez'])('loses no word written to %s, and sends none twice', async (harness) => {
    const session = await computer.startSession({ harness, title: `Words for ${harness}` });
    // Nobody answers, so that each message stands alone.
    session.die();
    const screen = await openSession(stage, session);
    const { page, field, button, text } = screen;
    const fieldHolds = (words: string) => expect.poll(() => field.inputValue()).toBe(words);
    const sent: string[] = [];
    const arrivesOnce = async (words: string) => {
        sent.push(words);
        await expect.poll(async () => (await receivedBy(session)).map((message) => message.text)).toEqual(sent);
        await expect.poll(() => text(words).count()).toBe(1);
    };

    // The user leaves the screen, the app is loaded again, and the app goes to the background. Each happens before the
    // draft's timer has ended.
    await field.pressSequentially('One');
    await button('Back').click();
    await page.waitForURL((url) => url.pathname === '/');
    await screen.show(session);
    await fieldHolds('One');
    await field.press('End');
    await field.pressSequentially(' two');
    await page.reload();
    await fieldHolds('One two');
    await field.press('End');
    await field.pressSequentially(' three');
    await screen.play('setAppState', 'background');
    expect(await page.evaluate(() => JSON.stringify(localStorage))).toContain('One two three');
    await screen.play('setAppState', 'active');

    // The connection is lost for a while.
    let reconnect = await cutOff(screen.context, relay.url);
    await screen.send('One two three');
    await text('One two three').waitFor();
    await reconnect();
    await arrivesOnce('One two three');

    // The app ends before the connection is back. Nobody expects that message to be sent any more, but its words are
    // still there.
    reconnect = await cutOff(screen.context, relay.url);
    await screen.send('Left behind');
    await page.reload();
    await reconnect();
    await text('Left behind').waitFor();
    await text(/^Not sent/).waitFor();
    await fieldHolds('');

    // First the relay fails, and then it takes the message, but the answer is lost.
    relay.faults.set({ kind: 'status', at: POSTS, status: 500, times: 1 });
    relay.faults.set({ kind: 'lostAnswer', at: POSTS, times: 1 });
    await screen.send('Four');
    await expect.poll(() => relay.faults.list()).toEqual([]);
    await arrivesOnce('Four');

    // A double tap, and the next word is typed before the message is sealed.
    await field.fill('Five');
    await button('Send').evaluate(
        (send: HTMLElement, box) => {
            send.click();
            send.click();
            Object.getOwnPropertyDescriptor(HTMLTextAreaElement.prototype, 'value')?.set?.call(box, 'Five six');
            box?.dispatchEvent(new Event('input', { bubbles: true }));
        },
        await field.elementHandle(),
    );
    await arrivesOnce('Five');
    await fieldHolds('six');
    await page.reload();
    await fieldHolds('six');
    await screen.close();
});

it('leaves a message that cannot be sent in its field', async () => {
    const session = await computer.startSession({ metadata: { version: '0.10.0', permissionMode: 'auto' } });
    const { page, field, button, close } = await openSession(stage, session);
    await field.fill('Seven');
    await button('Send').click();
    await page.getByText(/does not support the 'auto' permission mode/).waitFor();
    await button('OK').click();
    expect([await field.inputValue(), await receivedBy(session)]).toEqual(['Seven', []]);
    await close();
});
