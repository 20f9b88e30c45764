/*
 * Drives the page of one computer in a real browser, against a staged relay and app: renaming it,
 * getting help while it is offline, stopping its daemon and removing it. The three tests share one
 * signed-in phone and one computer, so their order counts. The first ends by taking the given name
 * back, which the second needs because it looks for "ada-laptop", and the last removes the
 * computer that the others work with.
 */
import type { Locator } from 'playwright-core';
import { expect, it } from 'vitest';
import { openStage } from './support/stage';

const { local, app, openSignedIn } = await openStage({ seed: 3 });
const phone = await openSignedIn();

const openMachine = (id = local.computer.machine.id) => phone.page.goto(`${app.url}/machine/${id}`);
const press = (name: string) => phone.page.getByRole('button', { name, exact: true }).click();
const heading = (name: string) => phone.page.getByRole('heading', { name, exact: true });

/** Names of computers differ at their ends. */
const isWhole = (name: Locator) =>
    name.evaluate((text) => text.scrollWidth <= text.clientWidth && text.scrollHeight <= text.clientHeight);

async function rename(name: string): Promise<void> {
    await press('Rename Machine');
    await phone.page.getByRole('textbox').fill(name);
    await press('Rename');
    await phone.page.getByText('Machine renamed successfully').waitFor();
    await press('OK');
}

it('gives a computer a name, also when somebody else writes about it, and takes it back', async () => {
    await openMachine();
    await heading("Ada's laptop").waitFor();
    // The fault hits one metadata update, so this rename has to get past a conflict before the
    // success message and the new heading can appear.
    local.relay.faults.set({ kind: 'conflict', at: 'machine-update-metadata', times: 1 });
    await rename('Studio');
    await heading('Studio').waitFor();
    const office = 'MacBook Pro von Maximilian Groß (Büro, 2. Stock)';
    await rename(office);
    await phone.page.goto(`${app.url}/new`);
    await phone.page.getByRole('button', { name: office }).click();
    await expect.poll(() => isWhole(phone.page.getByRole('radio').getByText(office))).toBe(true);

    await openMachine();
    // A name made of blanks takes the given one away. The heading then reads "ada-laptop", not the
    // "Ada's laptop" it began with.
    await rename('  ');
    await heading('ada-laptop').waitFor();
    expect(phone.errors).toEqual([]);
});

it('hands the person a prompt for the agent on a computer that is offline', async () => {
    await local.command('computer offline');
    await phone.context.grantPermissions(['clipboard-read', 'clipboard-write']);
    await phone.page.goto(`${app.url}/troubleshoot`);
    await phone.page.getByText('Offline', { exact: true }).waitFor();
    await press('Copy AI prompt');
    await phone.page.getByText('Copied').waitFor();
    expect(await phone.page.evaluate(() => navigator.clipboard.readText())).toContain('cannot reach "ada-laptop"');
    await phone.page.getByRole('button', { name: /ada-laptop/ }).click();
    await heading('ada-laptop').waitFor();
    // The next test needs the computer online, because "Stop Daemon" is disabled while it is
    // offline.
    await local.command('computer online');
});

it('stops the daemon, then removes the last computer', async () => {
    await openMachine();
    // The first round cancels and the second confirms. Both the page and the dialog have a button
    // "Stop Daemon", hence the search within the dialog.
    for (const said of ['Cancel', 'Stop Daemon']) {
        await press('Stop Daemon');
        await phone.page.getByText('Your current sessions will stay alive.').waitFor();
        await phone.page.getByRole('alertdialog').getByRole('button', { name: said }).click();
    }
    await phone.page.getByText('Daemon Stopped').waitFor();
    await press('OK');
    await phone.page.getByText('offline', { exact: true }).waitFor();
    expect(await phone.page.getByRole('button', { name: 'Stop Daemon' }).isDisabled()).toBe(true);

    local.relay.faults.set({ kind: 'status', at: 'DELETE /v1/machines/{id}', status: 500, text: 'Busy', times: 1 });
    await press('Delete Machine');
    await press('Cancel');
    // The cancelled deletion above must send no request, or it would use up the single fault. Here
    // the first round meets "Busy" and the second goes through without a message.
    for (const told of ['Busy', null]) {
        await press('Delete Machine');
        await press('Delete');
        if (told) await phone.page.getByText(told).waitFor();
        if (told) await press('OK');
    }
    await heading('Link your computer').waitFor();
    await openMachine('gone');
    await phone.page.getByText('Machine not found').waitFor();
});
