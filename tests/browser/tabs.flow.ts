/*
 * Plays through the tab strip and the pages around it: switching, starting, archiving and deleting
 * sessions, and what becomes of unsent words on the way. The tests share one stage and the
 * sessions First and Second, and they depend on their order. The chat started in the second test
 * is the tab that remains once First and Second are archived, and the history can still list
 * Second because just First and that chat are deleted. Starts of agents are held back or refused
 * on the computer, which gives a test time to act while a chat is starting.
 */
import { expect, it } from 'vitest';
import { middleOf, takeFinger } from './support/finger';
import { TABLET } from './support/phone';
import { onSessionScreen, openSession, receivedBy } from './support/sessionScreen';
import { openStage } from './support/stage';

const stage = await openStage();
const { local, app } = stage;
const { computer } = local;
await local.command('setting sessionListGrouping project');
const first = await computer.startSession({ title: 'First' });
const second = await computer.startSession({ title: 'Second' });
const phone = await openSession(stage, first);
const { page, button, field } = phone;

const tab = (name: string) => page.getByRole('tab', { name, exact: true });
const atHome = () => page.waitForURL(({ pathname }) => pathname === '/');
/**
 * Looked up at each call, so its meaning moves on as sessions are started and deleted.
 */
const newest = () => [...computer.sessions.values()].at(-1)!;
/**
 * Screens below the one in front can hold a button of the same name, hence the last visible one.
 */
const row = (name: string) => page.getByRole('button', { name }).filter({ visible: true }).last();

/** Writes in a new chat whose start will be refused, and returns a function that lets the start go on. */
async function writeInNewChat(): Promise<() => void> {
    await tab('First').click();
    // Replaces whatever an earlier run has left in the field, so that each run starts from the
    // same draft.
    await field.fill('Mine');
    await local.command('spawn error "No licence"');
    // Must come before the tap, or the refusal could arrive before the words below are written.
    const release = computer.launches.hold();
    await button('New session').last().click();
    await page.getByText('Starting a new chat').first().waitFor();
    // Three texts are now at stake: 'Mine' as the draft of First, 'Queued' as sent and 'Typed' as
    // the draft of the new chat.
    await phone.send('Queued');
    await field.fill('Typed');
    return release;
}

it('switches tabs in one screen', async () => {
    await phone.text('2 tabs').waitFor();
    await tab('Second').click();
    await page.waitForURL(`**/session/${second.id}`);
    await tab('First').click();
    await page.waitForURL(`**/session/${first.id}`);
    await button('Back').click();
    await atHome();
    // Leaves Second in front, which is where the next test starts its chat.
    await phone.show(second);
});

it('takes three messages and half a fourth while a new chat starts', async () => {
    const release = computer.launches.hold();
    await button('New session').last().click();
    await phone.text('3 tabs').waitFor();
    for (const text of ['One', 'Two', 'Three']) await phone.send(text);
    await field.fill('Fo');
    await phone.picture('tabs-starting');
    release();
    // First, Second and the new chat make three. The messages were sent before the session
    // existed, and have to reach it in their order.
    await expect.poll(() => computer.sessions.size).toBe(3);
    await expect
        .poll(async () => (await receivedBy(newest())).map(({ text }) => text))
        .toEqual(['One', 'Two', 'Three']);
    await page.locator('[role=tab][aria-busy=true]').waitFor({ state: 'detached' });
    // The chat has taken the place of its temporary tab, so there are three tabs and not four. Its
    // path is that of Second, from whose screen it was started.
    expect([await page.getByRole('tab').count(), await field.inputValue(), newest().path]).toEqual([
        3,
        'Fo',
        second.path,
    ]);
    // The chat is still there after the browser has loaded the page again.
    await page.waitForURL(`**/session/${newest().id}`);
    await page.reload();
    await expect.poll(() => field.inputValue()).toBe('Fo');
});

it.each([false, true])(
    'gives every word back when the start is refused (gone back to the old tab: %s)',
    async (goesBack) => {
        const release = await writeInNewChat();
        if (goesBack) await tab('First').click();
        release();
        await page.getByText('No licence').waitFor();
        await button('OK').click();
        // The words of the new chat come first, and the older draft of First stays at the end.
        await expect.poll(() => field.inputValue()).toBe('Queued\n\nTyped\n\nMine');
        expect(page.url()).toContain(first.id);
    },
);

it('gives every word back that was written in a new chat until the app ended', async () => {
    const release = await writeInNewChat();
    await page.goto(`${app.url}/session/${first.id}`);
    // The start is still held here, so the words cannot have come back by way of a refusal. The
    // app must have kept them itself.
    await expect.poll(() => field.inputValue()).toBe('Queued\n\nTyped\n\nMine');
    release();
});

it('moves to the neighbour of a tab that is archived, from the strip and from its page', async () => {
    await tab('First').hover();
    // Held down until the menu shows, because a click would let go at once and merely choose the
    // tab.
    await page.mouse.down();
    await button('Archive').waitFor();
    await page.mouse.up();
    await button('Archive').click();
    await page.waitForURL(`**/session/${second.id}`);

    await button('Details').click();
    await page.getByText(`${second.id.slice(0, 8)}...${second.id.slice(-8)}`).waitFor();
    await phone.picture('session-info');
    await row('Archive Session').click();
    await page.waitForURL(`**/session/${newest().id}`);
    await phone.text('1 tab').waitFor();
    expect(second.running).toBe(false);
});

it('deletes a session from its page, and leaves only the screens that were its own', async () => {
    const askedToDelete = async (answer: string) => {
        await row('Delete Session').click();
        // Searched within the dialog, because the row behind it is called 'Delete Session' too.
        await page.getByRole('alertdialog').getByRole('button', { name: answer }).click();
    };
    const remove = async () => {
        await askedToDelete('Delete Session');
        await atHome();
    };
    const last = newest();
    await button('Details').click();
    await askedToDelete('Cancel');
    await remove();
    await expect.poll(() => last.record.exists).toBe(false);
    // First was archived in the test before, but its page can still be opened by its address.
    await page.goto(`${app.url}/session/${first.id}/info`);
    await page.getByText('Resume Command').waitFor();
    await remove();
    await expect.poll(() => first.record.exists).toBe(false);
});

it('a double tap on "+" in a full strip starts one agent, and two taps start two', async () => {
    // Ends the refusal that writeInNewChat has set, or no agent could start here.
    await local.command('spawn ok');
    const title = 'Überarbeite die mehrstufige Anmeldung';
    for (let count = 0; count < 3; count++) await computer.startSession({ title });
    await phone.show(newest());
    const finger = await takeFinger(phone);
    const add = button('New session').filter({ visible: true }).last();
    // Milliseconds between the two taps, and the agents that must come of them. Up to 300 they
    // count as one tap, and at 1000 as two, so the four rounds add five sessions.
    for (const [gap, agents] of [
        [60, 1],
        [150, 1],
        [300, 1],
        [1_000, 2],
    ] as const) {
        // A chat that is still starting would change the number of sessions after it has been read
        // below.
        await expect.poll(() => page.locator('[role=tab][aria-busy=true]').count()).toBe(0);
        await page.waitForTimeout(700);
        const { size } = computer.sessions;
        await finger.tapTwice(await middleOf(add), gap);
        await expect.poll(() => computer.sessions.size).toBe(size + agents);
        await page.waitForTimeout(700);
        // The poll stops as soon as the number fits. A surplus agent would come a little later, so
        // the number is compared again after a pause.
        expect(computer.sessions.size).toBe(size + agents);
    }
});

it('lists the history by day and opens a session from it', async () => {
    await local.command('sessions 12');
    const tablet = onSessionScreen(await stage.openSignedIn('/session/recent', { theme: 'dark', size: TABLET }));
    await tablet.page.getByRole('heading', { name: 'Today' }).last().waitFor();
    await tablet.picture('history-tablet');
    await tablet.page
        .getByRole('button', { name: /^Second/ })
        .last()
        .click();
    await tablet.page.waitForURL(`**/session/${second.id}`);
});

it('shows a text for selecting once', async () => {
    // The 7 in the key is the textId in the address below. The leading s of the stored value is
    // not part of the text, as the clipboard shows.
    await page.evaluate(() => localStorage.setItem('account/temp_text_7', 's# Words\n\nto pick from'));
    await phone.context.grantPermissions(['clipboard-read', 'clipboard-write']);
    await page.goto(`${app.url}/text-selection?textId=7`);
    await button('Copy').click();
    await page.getByText('Text copied to clipboard').waitFor();
    expect(await page.evaluate(() => navigator.clipboard.readText())).toBe('# Words\n\nto pick from');
    // The first visit has used the text up, so the same address finds nothing now.
    await page.reload();
    await page.getByText('Text not found or expired').waitFor();
    await button('OK').click();
    await atHome();
});
