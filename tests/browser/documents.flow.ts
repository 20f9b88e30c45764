/*
 * Edits documents on two phones of one account while the relay loses answers, refuses requests or
 * drops connections, and checks that no typed text is lost and no newer text overwritten. The
 * first four tests follow the life of one document: it is written, changed on both phones and at
 * last deleted, so they need their order. The later ones bring their own documents, and some open
 * a third phone that can end its app. The phones `one` and `other` stay open throughout and keep
 * the screen on which the previous test left them.
 */
import { afterEach, expect, it } from 'vitest';
import type { Phone } from './support/phone';
import { cutOff } from './support/relayOutage';
import { openStage } from './support/stage';

const { local, app, openSignedIn } = await openStage();
const { artifacts } = local.testAccount!.account;
const one = await openSignedIn('/artifacts');
const other = await openSignedIn('/artifacts', { theme: 'dark' });
// Some faults are set without a number of times and would otherwise reach into the next test, also
// when a test fails halfway.
afterEach(() => local.relay.faults.clear());

/**
 * The last match is taken because several buttons of one name can be in the page. With a regular
 * expression `exact` has no effect.
 */
const button = ({ page }: Phone, name: string | RegExp) => page.getByRole('button', { name, exact: true }).last();
const press = (phone: Phone, name: string | RegExp) => button(phone, name).click();
const sees = ({ page }: Phone, text: string) => page.getByText(text).filter({ visible: true }).first().waitFor();
const field = ({ page }: Phone, name: 'TITLE' | 'CONTENT') => page.getByRole('textbox', { name });
async function dismiss(phone: Phone, text: string): Promise<void> {
    await sees(phone, text);
    await press(phone, 'OK');
}

it('writes one document however many answers are lost, and the relay cannot read it', async () => {
    await sees(one, 'No artifacts yet');
    await one.picture('documents-empty');
    await press(one, 'New Artifact');
    await press(one, 'Save');
    await dismiss(one, 'Please enter a title or content');
    await field(one, 'TITLE').fill(' Travel plan ');
    await field(one, 'CONTENT').fill('Pack the tent');
    await one.picture('documents-new');
    // Without `times` the fault lasts until `heal` is called. The relay stores the document, but
    // the phone does not learn of it and reports a failure.
    const heal = local.relay.faults.set({ kind: 'lostAnswer', at: 'POST /v1/artifacts' });
    await press(one, 'Save');
    await dismiss(one, 'Failed to create artifact');
    heal();
    await field(one, 'CONTENT').fill('Pack the **red** tent');
    await press(one, 'Save');
    await sees(one, 'Pack the red tent');
    await one.picture('documents-detail');
    // The second press of Save carried a changed text, yet it must end in the same document and
    // not in a second one.
    expect(artifacts.list()).toHaveLength(1);
    // Header and body are checked as stored and also decoded, since base64 alone would hide the
    // words from the search without keeping them secret.
    const stored = artifacts.list().flatMap(({ header, body }) => [header, body, atob(header), atob(body)]);
    expect(stored.join()).not.toMatch(/Travel|the tent|\*\*red/);
});

it('keeps what was typed through the background, a change elsewhere and the back arrow', async () => {
    await press(one, 'Edit Artifact');
    // Save stays disabled as long as nothing differs from the stored document.
    await expect.poll(() => button(one, 'Save').isDisabled()).toBe(true);
    await field(one, 'CONTENT').fill('Mine');
    await one.play('setAppState', 'background');
    await one.play('setAppState', 'active');

    await press(other, /Travel plan/);
    await press(other, 'Edit Artifact');
    await field(other, 'TITLE').fill('Travel plan 2');
    await field(other, 'CONTENT').fill('Theirs');
    await press(other, 'Save');
    await other.page.getByRole('heading', { name: 'Travel plan 2' }).first().waitFor();
    // The other phone's text has to reach this phone before it saves. It need not be visible,
    // because the form still shows what was typed here.
    await one.page.getByText('Theirs').waitFor({ state: 'attached' });

    await press(one, 'Back');
    await sees(one, 'Discard changes?');
    await press(one, 'Cancel');
    await press(one, 'Save');
    await dismiss(one, 'Failed to update artifact');
    // The third body is `Theirs`, after the first text and the one with the red tent. The save
    // that failed must not have added a fourth.
    expect(artifacts.list()[0]?.bodyVersion).toBe(3);
    expect(await field(one, 'CONTENT').inputValue()).toBe('Mine');
    // The first attempt made the conflict known; the second one is a decision to write over the
    // other text.
    await press(one, 'Save');
    await sees(other, 'Mine');
    // Only the content was written here, so the other phone's title stays.
    await sees(other, 'Travel plan 2');
});

it('brings no old text back with a new title, also while the newer text cannot be fetched', async () => {
    await press(one, 'Edit Artifact');
    await field(one, 'TITLE').fill('Travel plan 3');
    // One update is lost, so the change made on the other phone can go unannounced.
    local.relay.faults.set({ kind: 'updates', at: 'update-artifact', change: 'missing', times: 1 });
    await press(other, 'Edit Artifact');
    await field(other, 'CONTENT').fill('Newer');
    await press(other, 'Save');
    await sees(other, 'Newer');
    const heal = local.relay.faults.set({ kind: 'status', at: 'GET /v1/artifacts/{id}', status: 403 });
    // The wait is set up before the connection drops, or the answer to the list could come too
    // early to be noticed.
    const listed = one.page.waitForResponse((answer) => answer.url().endsWith('/v1/artifacts') && answer.ok());
    // Connecting again makes the phone fetch the list, while the document itself is still refused.
    // It can know of a newer version without having the text.
    local.relay.faults.set({
        kind: 'connection',
        at: local.testAccount!.account.id,
        action: 'dropWithoutRecovery',
    });
    await listed;
    // Leaves time for the refused request for the document to come back.
    await one.page.waitForTimeout(500);

    await press(one, 'Save');
    await dismiss(one, 'Failed to update artifact');
    heal();
    // The text can be fetched now, but this attempt still fails. It brings `Newer` into the field
    // that nobody typed in, and the third attempt then saves the title beside it.
    await press(one, 'Save');
    await dismiss(one, 'Failed to update artifact');
    expect(await field(one, 'CONTENT').inputValue()).toBe('Newer');
    await press(one, 'Save');
    await other.page.getByRole('heading', { name: 'Travel plan 3' }).first().waitFor();
    await sees(other, 'Newer');
});

it('keeps the text of a save that finds no relay, and of a document that is deleted meanwhile', async () => {
    await press(one, 'Edit Artifact');
    await field(one, 'CONTENT').fill('Last words');
    const reconnect = await cutOff(one.context, local.relay.url);
    await press(one, 'Save');
    await dismiss(one, 'Failed to update artifact');
    await reconnect();

    // The deletion takes place although its first answer is lost, so the list must end up empty
    // and not show an error.
    local.relay.faults.set({ kind: 'lostAnswer', at: 'DELETE /v1/artifacts/{id}', times: 1 });
    const dialog = other.page.getByRole('alertdialog');
    // Cancel comes first and must leave the document there, as the second round needs it to press
    // Delete again.
    for (const said of ['Cancel', 'Delete']) {
        await press(other, 'Delete');
        await dialog.getByRole('button', { name: said }).click();
        await dialog.waitFor({ state: 'detached' });
    }
    await sees(other, 'No artifacts yet');
    expect(await field(one, 'CONTENT').inputValue()).toBe('Last words');
    await press(one, 'Back');
    await press(one, 'Discard');
    // The screen below the form has no document to show any more.
    await sees(one, 'Failed to load artifact');
});

it('neither shows as empty nor lets anybody save over a body that it could not get', async () => {
    await local.command('artifacts');
    await sees(other, 'Untitled');
    await other.picture('documents-list-dark');
    expect(await other.page.getByText('Half a thought').count()).toBe(0);
    await press(other, /Damaged in transit/);
    await sees(other, 'Failed to load artifact');

    const { id } = artifacts.list().at(-1)!;
    const heal = local.relay.faults.set({ kind: 'status', at: 'GET /v1/artifacts/{id}', status: 403 });
    await one.page.goto(`${app.url}/artifacts/edit/${id}`);
    await sees(one, 'Failed to load artifact');
    // Without the body there is nothing to edit, and a Save button would allow an empty text to
    // replace the stored one.
    expect(await button(one, 'Save').count()).toBe(0);
    heal();
    // The new connection is what makes the open form ask again and fill itself, without a reload.
    local.relay.faults.set({
        kind: 'connection',
        at: local.testAccount!.account.id,
        action: 'dropWithoutRecovery',
    });
    await expect.poll(() => field(one, 'CONTENT').inputValue()).toContain('Before the release');
    // Every plain object inherits something called `constructor`, so a careless lookup would find
    // a document here.
    await one.page.goto(`${app.url}/artifacts/constructor`);
    await sees(one, 'Failed to load artifact');
});

it('has what was typed again after the phone has ended the app', async () => {
    const phone = await openSignedIn('/artifacts/new');
    const endApp = async () => {
        // What was typed has to be stored by the time the app is in the background, since the
        // reload wipes the page's memory.
        await phone.play('setAppState', 'background');
        await phone.page.reload();
    };
    await field(phone, 'TITLE').fill('Written in the train');
    await endApp();
    await expect.poll(() => field(phone, 'TITLE').inputValue()).toBe('Written in the train');
    await press(phone, 'Save');
    await press(phone, 'Edit Artifact');
    await field(phone, 'CONTENT').fill('Half a page');
    const edited = phone.page.url();
    await endApp();
    await expect.poll(() => field(phone, 'CONTENT').inputValue()).toBe('Half a page');
    await press(phone, 'Save');
    // The form's address goes away once the save has succeeded. Leaving earlier could break off
    // the request.
    await phone.page.waitForURL((url) => url.href !== edited);
    // Turns `/artifacts/edit/…` into `/artifacts/…`, the page that shows the same document.
    await phone.page.goto(edited.replace('/edit', ''));
    await sees(phone, 'Half a page');
    await phone.page.goto(`${app.url}/artifacts`);
    await press(phone, 'New Artifact');
    // The saved document must not come back as a draft in the next new form.
    expect(await field(phone, 'TITLE').inputValue()).toBe('');

    // A browser's own Back closes the form without a question.
    await field(phone, 'TITLE').fill('Gone too far back');
    await phone.page.goBack();
    await press(phone, 'New Artifact');
    // Leaving by the browser keeps the draft, while Discard further down throws it away and the
    // form begins empty.
    await expect.poll(() => field(phone, 'TITLE').inputValue()).toBe('Gone too far back');
    await press(phone, 'Back');
    await press(phone, 'Discard');
    await press(phone, 'New Artifact');
    expect(await field(phone, 'TITLE').inputValue()).toBe('');
    await phone.close();
});

it('begins after the end of the app with what somebody else has written since, except in a field that was typed in', async () => {
    const phone = await openSignedIn('/artifacts/new');
    await field(phone, 'TITLE').fill('Plan');
    await field(phone, 'CONTENT').fill('Old text');
    await press(phone, 'Save');
    await press(phone, 'Edit Artifact');
    // Only the title is typed in. After the restart it must stay, while the untouched content
    // gives way to the newer text.
    await field(phone, 'TITLE').fill('My plan');
    await phone.play('setAppState', 'background');

    const edited = phone.page.url();
    await one.page.goto(edited);
    await field(one, 'CONTENT').fill('Their text');
    await press(one, 'Save');
    await one.page.waitForURL((url) => url.href !== edited);

    await phone.page.reload();
    await expect.poll(() => field(phone, 'CONTENT').inputValue()).toBe('Their text');
    expect(await field(phone, 'TITLE').inputValue()).toBe('My plan');
    await press(phone, 'Save');
    await phone.page.waitForURL((url) => url.href !== edited);
    await phone.close();
});

it('replaces no document by another one that is written in its form after the end of the app', async () => {
    const phone = await openSignedIn('/artifacts/new');
    const before = artifacts.list().length;
    await field(phone, 'TITLE').fill('Saved, but the answer was lost');
    const heal = local.relay.faults.set({ kind: 'lostAnswer', at: 'POST /v1/artifacts' });
    await press(phone, 'Save');
    await dismiss(phone, 'Failed to create artifact');
    heal();
    await phone.play('setAppState', 'background');
    await phone.page.reload();
    await expect.poll(() => field(phone, 'TITLE').inputValue()).toBe('Saved, but the answer was lost');
    await field(phone, 'TITLE').fill('Another one');
    await press(phone, 'Save');
    await phone.page.getByRole('heading', { name: 'Another one' }).first().waitFor();
    // The document whose answer was lost and the new one both count. Within one run of the app a
    // repeated save stays one document, but after a restart the form may hold something else, and
    // replacing the first would lose it.
    expect(artifacts.list()).toHaveLength(before + 2);
    await phone.close();
});

it('announces news on the home until the changelog was opened', async () => {
    // The app starts anew with the next line and finds this title as the last one seen, whatever
    // the phone has stored before.
    await one.page.evaluate(() => localStorage.setItem('account/changelog-last-viewed-title', 'sAn older one'));
    await one.page.goto(app.url);
    await press(one, /What's new/);
    await sees(one, 'Your agents in your pocket');
    await one.picture('changelog');
    await press(one, 'Back');
    await one.page.getByText("What's new").waitFor({ state: 'detached' });
});
