/*
 * Checks that the app catches up with a relay that has changed behind its back: restored from a
 * copy, silent about a changed setting, or refusing to list things. The last flow takes away the
 * phone's own storage instead. Faults are set on the relay, the app is moved between background
 * and foreground, and the screen is then compared with what the relay or the computer holds. The
 * first flow uses the phone opened here, and the others open their own on the same stage.
 */
import { afterEach, expect, it } from 'vitest';
import { decide } from './support/controls';
import { onSessionScreen, openSession, receivedBy } from './support/sessionScreen';
import { openStage } from './support/stage';

/** What the app shows after weeks without a new start, when the relay and the other phone have changed. */

const stage = await openStage();
const { relay, computer, testAccount, command } = stage.local;
const { account } = testAccount!;
const session = await computer.startSession();
computer.choose(session);
const screen = await openSession(stage, session);
const { page, field, text } = screen;
/**
 * Leaves out disabled buttons, so that waiting for it means waiting for a question that can still
 * be answered.
 */
const allow = page.getByRole('button', { name: 'Yes', exact: true, disabled: false });

// The first two flows leave their faults set, which would otherwise disturb the next one.
afterEach(() => relay.faults.clear());

it('hears a relay that was restored from a copy, and keeps what was being written', async () => {
    await session.tell({ type: 'message', message: 'Before the copy' });
    await text('Before the copy').waitFor();
    // Takes the copy now and returns the function that puts it back. What happens between here and
    // restore() is lost to the relay, but the phone has already seen it.
    const restore = account.backUp();
    await command('permission bash');
    await decide(allow);
    await expect.poll(() => session.working).toBe(false);
    await session.tell({ type: 'message', message: 'After the copy' });
    await text('After the copy').waitFor();
    await field.fill('Half a thought');

    restore();
    // The phone has to connect anew after this, and so meets a relay that knows less than the
    // phone does.
    relay.faults.set({ kind: 'connection', at: account.id, action: 'dropWithoutRecovery' });
    await text('After the copy').waitFor({ state: 'detached' });
    await text('Before the copy').waitFor();
    expect(await field.inputValue()).toBe('Half a thought');
    // The relay counts on from the copy, so this message gets a number that the phone already
    // knows from a message that is now gone. A phone that skipped known numbers would never show
    // it.
    await session.tell({ type: 'message', message: 'With a number that was there before' });
    await text('With a number that was there before').waitFor();
    await command('permission bash');
    await allow.waitFor();
    await screen.pictures('restored-relay');
    await decide(allow);
    await expect.poll(() => session.working).toBe(false);
    expect(screen.errors).toEqual([]);
});

it('takes over on its return what the other phone has set meanwhile', async () => {
    const path = '/settings/appearance';
    const [away, other] = await Promise.all([stage.openSignedIn(path), stage.openSignedIn(path)]);
    const setting = ({ page }: typeof away) => page.getByRole('switch', { name: /Line Numbers in Tool/ });
    const before = await setting(away).isChecked();
    await away.play('setAppState', 'background');
    // The relay withholds the news of the change, so the first phone can learn of it only by
    // asking when it comes back.
    relay.faults.set({ kind: 'updates', at: 'update-account', change: 'missing' });
    await setting(other).click();
    // Waits until the relay has stored the change. Without this, the unchanged switch below would
    // prove nothing.
    await expect.poll(() => account.settings.read().settingsVersion).toBeGreaterThan(0);
    expect(await setting(away).isChecked()).toBe(before);
    await away.play('setAppState', 'active');
    await expect.poll(() => setting(away).isChecked()).toBe(!before);
    await Promise.all([away.close(), other.close()]);
});

it('says of lists that do not come that they do not come, and shows them once they do', async () => {
    const refuse = (path: string) => relay.faults.set({ kind: 'status', at: `GET ${path}`, status: 403 });
    // Each call returns the function that lifts its own fault again.
    const heal = [refuse('/v1/machines'), refuse('/v1/artifacts')];
    const phone = await stage.openSignedIn('/settings/agents');
    const sees = (words: string | RegExp) =>
        phone.page.getByText(words).filter({ visible: true }).first().waitFor({ timeout: 20_000 });
    await sees("Can't connect to the server");
    await phone.pictures('computers-not-listed');
    // A list that failed to load must not pass for an empty one. count() does not wait, so it
    // comes after the error is on the screen.
    expect(await phone.page.getByText('Run Ombrix on a computer').count()).toBe(0);
    for (const page of ['artifacts/edit/unknown', 'artifacts']) {
        await phone.page.goto(`${stage.app.url}/${page}`);
        await sees('Failed to load artifact');
    }
    await phone.pictures('documents-not-listed');

    for (const accept of heal) accept();
    // Coming back to the foreground has to be enough to fetch the list again, as the page is not
    // loaded anew.
    await phone.play('setAppState', 'background');
    await phone.play('setAppState', 'active');
    await sees('No artifacts yet');
    await phone.close();
});

it('on a phone without free space one starts, reads, sends and opens another session', async () => {
    const [first, second] = [
        await computer.startSession({ title: 'The first one' }),
        await computer.startSession({ title: 'The second one' }),
    ];
    await second.tell({ type: 'message', message: 'In the second session' });
    const phone = onSessionScreen(await stage.openSignedIn());
    // Takes effect from the next page load on. The phone has started with working storage, and
    // what it stored then can still be read.
    await phone.context.addInitScript(() => {
        Storage.prototype.setItem = () => {
            throw new DOMException('No space', 'QuotaExceededError');
        };
    });
    // The second round loads the app again after a round in which nothing could be stored.
    for (const time of ['once', 'twice']) {
        await phone.page.goto(stage.app.url);
        await phone.text('The first one').click();
        await phone.send(`Sent ${time}`);
        await phone.text(`Sent ${time}`).waitFor();
        await expect.poll(() => receivedBy(first).then((all) => all.at(-1)?.text)).toBe(`Sent ${time}`);
        await phone.button('Back').click();
        await phone.text('The second one').click();
        await phone.text('In the second session').waitFor();
    }
    await phone.close();
});
