import { afterEach, expect, it } from 'vitest';
import { openSession, receivedBy } from './support/sessionScreen';
import { openStage } from './support/stage';

/** Whatever is typed is sent once, or stands where its writer finds it. */

const stage = await openStage();
const { relay, computer } = stage.local;
const [first, second] = [await computer.startSession(), await computer.startSession()];
const screen = await openSession(stage, first);
const { page, field, button } = screen;

afterEach(() => relay.faults.clear());

const expectField = (value: string) => expect.poll(() => field.inputValue()).toBe(value);
const typeOn = async (text: string) => {
    await field.press('End');
    await field.pressSequentially(text);
};
const goBack = async (session: typeof first) => {
    await button('Back').last().click();
    await page.waitForURL(`**/session/${session.id}`);
};

it('a session that lies twice in the way back shows the same draft in both places', async () => {
    await typeOn('One');
    await screen.show(second);
    await screen.show(first);
    await expectField('One');
    await typeOn(' two');
    await goBack(second);
    await goBack(first);
    await expectField('One two');

    await screen.show(second);
    await screen.show(first);
    await typeOn(' three');
    await button('Send').click();
    await expectField('');
    await goBack(second);
    await goBack(first);
    await expectField('');
    expect((await receivedBy(first)).map(({ text }) => text)).toEqual(['One two three']);
    expect(screen.errors).toEqual([]);
});

it('what is typed while a new session starts stands in its composer, and not in the form', async () => {
    await page.goto(`${stage.app.url}/new`);
    const prompt = page.getByPlaceholder(/^Ask /);
    await prompt.fill('Fix the parser');
    relay.faults.set({ kind: 'delay', at: 'spawn-jorvi-session', ms: 1_500 });
    await button('Send').click();
    await prompt.press('End');
    await prompt.pressSequentially(' and add a test');
    await page.waitForURL('**/session/*');
    await expectField('and add a test');
    const started = [...computer.sessions.values()].at(-1)!;
    await expect.poll(async () => (await receivedBy(started)).map(({ text }) => text)).toEqual(['Fix the parser']);
    await screen.pictures('typed-started');

    await page.goto(`${stage.app.url}/new`);
    await prompt.waitFor();
    expect(await prompt.inputValue()).toBe('');
    expect(screen.errors).toEqual([]);
});
