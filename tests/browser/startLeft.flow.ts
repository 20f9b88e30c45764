/*
 * Sends a task from the form, leaves while the answer to the start is held back, and checks that
 * the task begins exactly once or that its words return to the form. The same tests run on a
 * phone, where the form has to be left, and on a tablet, where a sidebar stands beside it. `send`
 * returns the number of sessions before the start, and `begun` takes that number to look only at
 * sessions that came later. The tests of one device share a page, so each of them ends by going
 * back from where it stopped.
 */
import { describe, expect, it } from 'vitest';
import { createCleanRepository } from '../../dev/computer/scratch/repository';
import { answer } from './support/controls';
import { PHONE, TABLET } from './support/phone';
import { onSessionScreen, receivedBy } from './support/sessionScreen';
import { openStage } from './support/stage';

// A task is sent, and its writer goes elsewhere while the agent still starts.

const { local, openSignedIn } = await openStage();
const { computer, relay } = local;
// Grouping by project gives the list the heading "plain" that `pressPlusAtPlain` looks for.
await local.command('setting sessionListGrouping project');
await createCleanRepository(computer.scratch, 'plain');
await computer.startSession({ path: 'plain', title: 'At plain' });
await computer.startSession({ path: 'app', title: 'At app' });

/** The tasks that have reached an agent in sessions after the first ones. */
async function begun(count: number): Promise<string[]> {
    // Relies on the sessions being listed in the order in which they were started: with a count of
    // 2, the first two are skipped and the third is the first one read.
    const received = await Promise.all([...computer.sessions.values()].slice(count).map(receivedBy));
    return received.flat().map(({ text }) => text);
}

describe.each([
    ['phone', PHONE],
    ['tablet', TABLET],
])('on a %s', async (device, size) => {
    const phone = onSessionScreen(await openSignedIn('/', { size }));
    const { page, button } = phone;
    // Only the visible form matches, so waiting for `detached` means that no form shows any
    // longer.
    const prompt = page.getByPlaceholder(/^Ask /).filter({ visible: true });

    /** Sends a task whose agent starts slowly. Returns how many sessions there were. */
    async function send(text: string): Promise<number> {
        await button('New session').first().click();
        await prompt.fill(text);
        await button("Ada's laptop").first().waitFor();
        // Counted before the press, so that the session about to start is not included and lies at
        // this index.
        const count = computer.sessions.size;
        // Holds up one start for 5 s, which leaves time to go elsewhere. A second start in the
        // same test is not slowed down by it.
        relay.faults.set({ kind: 'delay', at: 'spawn-jorvi-session', ms: 5_000, times: 1 });
        await button('Send').click();
        await page.waitForTimeout(300);
        return count;
    }
    async function leave(): Promise<void> {
        if (device === 'phone') await button('Back').click();
        else await phone.text('At app').first().click();
        await prompt.waitFor({ state: 'detached' });
    }
    /** A phone has to leave the form for that. Beside the sidebar the form stays, and is filled in anew. */
    async function pressPlusAtPlain(): Promise<void> {
        if (device === 'phone') await leave();
        const heading = page.getByText('plain', { exact: true }).first();
        // Climbs from the heading to the nearest element that also contains a button, as `[1]`
        // counts outward from the heading, and presses the last button in it.
        await heading.locator('xpath=ancestor::*[.//*[@role="button"]][1]').getByRole('button').last().click();
        await button('~/plain').waitFor();
    }

    it('it begins, and nobody is taken to it', async () => {
        const count = await send('Mend the login');
        await leave();
        // The address after leaving is the measure: it must be the same once the task has begun
        // and a further second has passed.
        const left = page.url();
        await expect.poll(() => begun(count), { timeout: 15_000 }).toEqual(['Mend the login']);
        await page.waitForTimeout(1_000);
        expect([page.url(), computer.sessions.size]).toEqual([left, count + 1]);
        await phone.picture(`start-left-${device}`);
        await button('New session').first().click();
        expect(await prompt.inputValue()).toBe('');
        await page.goBack();
    });

    it('a refusal is told where one is by then, and the form holds the words', async () => {
        await local.command('spawn error "No licence"');
        const count = await send('Mend the logout');
        await leave();
        await page.getByText('No licence').waitFor();
        await phone.picture(`start-left-refused-${device}`);
        await answer(page);
        // The setting holds until it is changed, so later tests could start nothing without this
        // line.
        await local.command('spawn ok');
        await button('New session').first().click();
        // The number of sessions is still `count`, so the refused start has left none behind, and
        // the words are in the form again.
        expect([await prompt.inputValue(), computer.sessions.size]).toEqual(['Mend the logout', count]);
        await prompt.fill('');
        await page.goBack();
    });

    it('a refusal after the next was sent brings the words back, and the next begins without its writer', async () => {
        await local.command('spawn error "No licence"');
        const count = await send('Draw a map');
        await leave();
        await button('New session').first().click();
        await prompt.fill('Draw a plan');
        await button('Send').click();
        // Starts are allowed again only after the second press. The refused "Draw a map" must
        // still not begin: `begun` has to hold "Draw a plan" alone, and the first text goes back
        // to the form.
        await local.command('spawn ok');
        await page.getByText('No licence').waitFor();
        await answer(page);
        await expect.poll(() => begun(count), { timeout: 15_000 }).toEqual(['Draw a plan']);
        await page.waitForTimeout(1_000);
        await phone.picture(`start-left-returned-${device}`);
        expect(await prompt.inputValue()).toBe('Draw a map');
        await prompt.fill('');
        await page.goBack();
    });

    it('the next task, sent from "+" elsewhere meanwhile, begins as well', async () => {
        const count = await send('Count the lines');
        await pressPlusAtPlain();
        await prompt.fill('Count the words');
        await button('Send').click();
        await phone.picture(`start-left-second-${device}`);
        await page.waitForURL(`**/session/*`, { timeout: 20_000 });
        await phone.text('Count the words').first().waitFor();
        await expect.poll(() => begun(count), { timeout: 15_000 }).toEqual(['Count the lines', 'Count the words']);
        // Both tasks have a session of their own, hence `count + 2`, and the last one has to lie
        // in the folder whose "+" was pressed.
        expect([computer.sessions.size, [...computer.sessions.values()].at(-1)?.path]).toEqual([
            count + 2,
            expect.stringContaining('plain'),
        ]);
        await page.goBack();
    });

    it('the same task, sent once more meanwhile, begins once', async () => {
        const count = await send('Sort the list');
        await leave();
        await button('New session').first().click();
        // Nothing is typed before this press: while the first start is pending, the form still
        // holds "Sort the list".
        await button('Send').click();
        await page.waitForURL(`**/session/*`, { timeout: 20_000 });
        await phone.text('Sort the list').first().waitFor();
        // Gives a second session time to appear, if there were one, before the sessions are
        // counted.
        await page.waitForTimeout(1_000);
        expect([await begun(count), computer.sessions.size]).toEqual([['Sort the list'], count + 1]);
        await page.goBack();
    });
});
