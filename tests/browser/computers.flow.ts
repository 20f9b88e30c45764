/*
 * Runs two computers on one account and checks which of them a new task goes to. The first
 * computer goes offline before the phone opens, so the second is the one awake. The tests share
 * the phone and must run in order: the second one brings the first computer back and removes the
 * other's machine for good.
 */
import { afterAll, expect, it } from 'vitest';
import { Computer } from '../../dev/computer/computer';
import { minimalMachineMetadata } from '../../dev/computer/records/machineMetadata';
import { onSessionScreen } from './support/sessionScreen';
import { openStage } from './support/stage';

const { local, app, openSignedIn } = await openStage({ testAccount: true });
const { relay, computer, testAccount } = local;
const second = await Computer.start({ relay, tempo: 0, seed: 2 });
afterAll(() => second.close());
// The second computer has to join the account before its machine and its session can appear there.
await second.join(testAccount!.account, testAccount!.keys);
await second.addMachine('commandLine', minimalMachineMetadata(second.scratch.home));
await second.startSession({ path: 'app' });
await computer.startSession({ path: 'notes' });
computer.goOffline();
const phone = onSessionScreen(await openSignedIn('/new'));
afterAll(() => phone.close());
const { page, button, text } = phone;
const panel = page.getByTestId('new-session-panel');

it('a task goes to the computer that is awake, by its name, and a worktree is named too', async () => {
    await panel.getByText('ada-laptop', { exact: true }).waitFor();
    await phone.pictures('computers-second');
    await page.setViewportSize({ width: 360, height: 640 });
    await panel.getByRole('button').last().click();
    await page.getByRole('radio', { name: 'new worktree' }).click();
    await panel.getByText('new worktree').waitFor();
    await phone.pictures('computers-worktree');
    // The address is loaded anew, so the choice of a worktree must outlive a start of the app.
    await page.goto(`${app.url}/new`);
    await panel.getByText('new worktree').waitFor();
    await page.getByPlaceholder(/^Ask /).fill('Look around');
    await button('Send').click();
    await text('Look around').first().waitFor();
    // One session was started during the setup; the other is the task, which shows that it reached
    // this computer.
    expect(second.sessions.size).toBe(2);
});

it('what was written for a computer that leaves the account goes to no other one by itself', async () => {
    await page.goto(`${app.url}/new`);
    await panel.getByText('ada-laptop', { exact: true }).waitFor();
    await page.getByPlaceholder(/^Ask /).fill('Clean up there');
    // The first computer is awake before the second one leaves, so there is another place to send
    // to. The panel must still ask, and Send stays disabled until somebody chooses.
    await computer.goOnline();
    testAccount!.account.machines.remove(second.machine.id);
    await panel.getByText('Select machine').waitFor();
    await phone.pictures('computers-gone');
    expect(await button('Send').isDisabled()).toBe(true);
    await panel.getByText('Select machine').click();
    await page.getByRole('radio', { name: /Ada's laptop/ }).click();
    await expect.poll(() => button('Send').isDisabled()).toBe(false);
});
