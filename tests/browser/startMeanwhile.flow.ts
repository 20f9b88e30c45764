/*
 * Follows a start from the form while something else happens: its session is tapped early, the
 * next task is written, or the phone loses its line. Faults at the relay delay or lose the answer
 * to the start, so the session can run on the computer before the form knows of it. The tests then
 * compare what the agents received and how many sessions run, to show that each task arrives once
 * and in the right place. They share one tablet page, which `write` loads anew at the form.
 */
import { expect, it } from 'vitest';
import { decide } from './support/controls';
import { TABLET } from './support/phone';
import { onSessionScreen, receivedBy } from './support/sessionScreen';
import { openStage } from './support/stage';

// What happens to a start while the phone, its line or its user is elsewhere.

const { local, app, openSignedIn } = await openStage();
const { computer, relay } = local;
await local.command('machine kez');
await computer.startSession({ path: 'app' });
const phone = onSessionScreen(await openSignedIn('/new', { size: TABLET }));
const { page, button } = phone;

const prompt = page.getByPlaceholder(/^Ask /);
/**
 * The last entry is the session started last. One is started above, so there is always an entry.
 */
const newest = () => [...computer.sessions.values()].at(-1)!;
/**
 * Tests compare this number before and after a start, so that a second agent for the same task
 * would be noticed.
 */
const running = () => [...computer.sessions.values()].filter((session) => session.running);

async function write(text: string): Promise<void> {
    // A full load drops what the test before left in memory. `fill` then replaces any draft that
    // was stored.
    await page.goto(`${app.url}/new`);
    await button("Ada's laptop").first().waitFor();
    await prompt.fill(text);
}

it('a session that is tapped in the sidebar while the form still spins gets its message', async () => {
    await write('Mend the login');
    relay.faults.set({ kind: 'delay', at: 'spawn-jorvi-session', ms: 4_000, times: 1 });
    const before = running().length;
    await button('Send').click();
    // The session runs already, while the form waits up to 4 s for its answer. The tap has to
    // happen within that time.
    await expect.poll(() => running().length).toBe(before + 1);
    const { id, record } = newest();
    // Gives the new session a title, by which the test can find and tap it in the sidebar.
    await record.updateMetadata((metadata) => {
        metadata.summary = { text: 'Just begun', updatedAt: Date.now() };
    });
    await phone.picture('start-meanwhile-spinning');
    await phone.text('Just begun').first().click();
    await page.waitForURL(`**/session/${id}`);
    await expect
        .poll(async () => (await receivedBy(newest())).map(({ text }) => text), { timeout: 15_000 })
        .toEqual(['Mend the login']);
    await phone.text('Mend the login').first().waitFor();
    await phone.picture('start-meanwhile-tapped');
    expect(newest().running).toBe(true);

    // The form does not lead to the session a second time.
    await button('Back').click();
    await page.waitForURL('**/new');
    // Leaves time for a late answer to the start to lead away from the form before the address is
    // read.
    await page.waitForTimeout(500);
    expect([page.url(), await prompt.inputValue()]).toEqual([`${app.url}/new`, '']);
});

it('whoever writes the next task for another folder stays with it, and its own agent gets it', async () => {
    await write('Count the lines');
    relay.faults.set({ kind: 'delay', at: 'spawn-jorvi-session', ms: 4_000, times: 1 });
    const before = computer.sessions.size;
    await button('Send').click();
    const begun = async () => {
        const tasks = await Promise.all([...computer.sessions.values()].slice(before).map(receivedBy));
        // Keeps one list for each session. `[['Count the lines'], ['Count the words']]` means two
        // agents with one task each, where a flat list could not tell them from one agent with
        // both.
        return tasks.map((received) => received.map(({ text }) => text));
    };
    await page.getByTestId('new-session-panel').getByRole('button').first().click();
    await page.getByTestId('new-session-popup').getByRole('textbox').fill('~/notes');
    await page.keyboard.press('Enter');
    await prompt.fill('Count the words');
    // The first task has to begin although the form already holds the next one, for another
    // folder.
    await expect.poll(begun, { timeout: 15_000 }).toEqual([['Count the lines']]);
    await phone.picture('start-meanwhile-next');
    await button('Send').click();
    await expect.poll(begun, { timeout: 15_000 }).toEqual([['Count the lines'], ['Count the words']]);
    await page.waitForURL(`**/session/${newest().id}`);
    // The `~` typed into the form stands for the home of the scratch computer.
    expect(newest().path).toBe(`${computer.scratch.home}/notes`);
});

it.each(['claude code', 'jorvi'])(
    'a task that is started with %s on the way out begins in its one session',
    async (agent) => {
        await write('On the way out');
        await button(/^Agent: /).click();
        await decide(page.getByTestId('new-session-popup').getByRole('radio', { name: agent }).first());
        const before = running().length;
        // The start reaches the computer but its answer does not come back, so the app cannot know
        // that a session exists. Asking again must not begin a second one.
        relay.faults.set({ kind: 'lostAnswer', at: 'spawn-jorvi-session', times: 1 });
        await button('Send').click();
        await phone.play('setAppState', 'background');
        await phone.context.setOffline(true);
        // One more running session shows that the start got through before the line was cut.
        await expect.poll(() => running().length).toBe(before + 1);
        await page.waitForTimeout(6_000);
        await phone.picture(`start-meanwhile-away-${agent}`);
        await phone.context.setOffline(false);
        await phone.play('setAppState', 'active');
        await page.waitForURL(`**/session/${newest().id}`);
        await phone.text('On the way out').first().waitFor();
        await expect.poll(async () => (await receivedBy(newest())).map(({ text }) => text)).toEqual(['On the way out']);
        expect(running().length).toBe(before + 1);
        await phone.picture(`start-meanwhile-back-${agent}`);
    },
);

it('a session that has only just begun is not called inactive before its agent could come', async () => {
    // The session counts as new however long its screen takes to open.
    const coming = await computer.startSession({ active: false, createdAt: Date.now() + 60_000 });
    await page.goto(`${app.url}/session/${coming.id}`);
    await phone.text('No messages yet').waitFor();
    // Read only after the empty transcript shows, since a count of 0 would prove nothing on a page
    // that has not opened yet.
    expect(await phone.text('This session is inactive.').count()).toBe(0);
    await button('Resume Session').waitFor();
});
