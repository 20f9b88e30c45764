/*
 * Leads the app through its passing states and calls `look` in each one. A tour sets the stage
 * with commands to the local computer, opens something, waits for words or a role that prove it is
 * there, and only then awaits `look`. It closes what it opened before it goes on. Where a tour
 * changes how sessions are grouped, it ends by setting the grouping to "machine", because tours
 * may follow each other in one account.
 */
import type { Page } from 'playwright-core';
import type { Local } from '../../../dev/startLocal';
import { inSight, visit } from './everyScreen';
import type { SessionScreen } from './sessionScreen';
import { holdMicrophone, speak } from './talk';

/** Called in each state that is worth a look, while it lasts. */
export type Look = (name: string) => Promise<void>;

/**
 * A way through the states that have no address: dialogs, menus, pickers, bars and cards. A tour leaves none of them
 * open.
 */
export type Tour = (screen: SessionScreen, look: Look, local: Local) => Promise<void>;

/**
 * A long press with the mouse. The button stays down until the dialog stands there, however slow
 * the page is; let go earlier, it could count as a plain click.
 */
async function hold(page: Page, words: string): Promise<void> {
    await inSight(page, words).hover();
    await page.mouse.down();
    await page.getByRole('alertdialog').waitFor();
    await page.mouse.up();
}

/**
 * Needs a phone without an account, since it begins at the button that connects a computer.
 */
export const newcomer: Tour = async ({ page, button }, look) => {
    await button('Connect my computer').waitFor();
    // "/" comes last because the steps after the loop press the button on that screen.
    for (const [path, shows] of [
        ['/server', 'Server URL'],
        ['/restore', /secret key/i],
        ['/restore/manual', /secret key/i],
        ['/', 'Connect my computer'],
    ] as const) {
        await visit(page, path);
        await inSight(page, shows).waitFor();
        await look(`signed out ${path}`);
    }
    await button('Connect my computer').click();
    await inSight(page, 'Install the helper on your computer').waitFor();
    await look('install');
    await button('Get help').click();
    await look('help');
    await button('Cancel').click();
    await button('Continue').click();
    await button('Paste link instead').waitFor();
    await look('link');
    await button('Paste link instead').click();
    // These words are no valid link, so that "Connect" brings up the alert.
    await page.getByRole('textbox').fill('No link');
    await look('prompt');
    await button('Connect').click();
    await inSight(page, 'Invalid authentication URL').waitFor();
    await look('alert');
    await button('OK').click();
};

const home: Tour = async ({ page, button }, look, { command }) => {
    // The number has to match the words held below, "5 rewind points".
    await command('rewind 5');
    await visit(page, '/');
    await hold(page, '5 rewind points');
    await look('session menu');
    await button('Duplicate from message…').click();
    await page.getByRole('radio').first().click();
    await look('duplicate');
    await button('Cancel').click();
    await visit(page, '/settings/account');
    await page.getByRole('button', { name: /^Logout/ }).click();
    await look('confirm');
    // Cancelled, because a real logout would take the account away from whatever runs next on this
    // phone.
    await button('Cancel').click();
};

const newSession: Tour = async ({ page, button, play }, look) => {
    // Both locators are made before the page is visited. That works because they search anew at
    // each use.
    const popup = page.getByTestId('new-session-popup');
    const rows = page.getByTestId('new-session-panel').getByRole('button');
    await visit(page, '/new');
    for (const [name, opener] of [
        ['computers', button("Ada's laptop").last()],
        ['folders', rows.first()],
        ['worktrees', rows.last()],
        ['agents', button(/^Agent: /)],
        ['modes', button('Settings').last()],
    ] as const) {
        await opener.click();
        await popup.waitFor();
        await look(`new session's ${name}`);
        await play('pressBack');
        // Without this wait the next round could find the old popup still there and take its
        // picture under the wrong name.
        await popup.waitFor({ state: 'detached' });
    }
};

const composer: Tour = async ({ page, button, field, play, show }, look, { computer, command }) => {
    await show(await computer.startSession({ title: 'Tidy the imports' }));
    await look('empty session');
    for (const line of ['limits', 'full-context 96']) await command(line);
    for (const [name, opener] of [
        ['modes', /PERMISSION MODE/],
        ['models', /^MODEL/],
    ] as const) {
        await button(opener).click();
        await page.getByRole('radiogroup').first().waitFor();
        await look(name);
        await play('pressBack');
    }
    await button('42% week').click();
    await page.getByRole('menuitem').first().waitFor();
    await look('limits');
    await page.getByRole('menuitem').first().click();
    // A slash alone is enough to call up the suggestions. The field is emptied at the end so that
    // neither they nor a draft stay behind.
    await field.fill('/');
    await button('/review-pr').waitFor();
    await look('suggestions');
    await field.fill('');
};

const questions: Tour = async ({ page, button, text, show }, look, { computer, command }) => {
    // Two sessions are used, so that the single question of the card does not mix with the several
    // of the form.
    await show(await computer.startSession({ title: 'Choose a database' }));
    await command('question form');
    await page.getByRole('radio', { name: 'SQLite' }).click();
    await look('question card');
    await show(await computer.startSession({ title: 'Plan the tables' }));
    for (const line of ['goal', 'task needs_input', 'question mixed']) await command(line);
    await text('2 more questions').waitFor();
    await look('bars');
    // The bar that counts the remaining questions is also what opens the form. Two boxes are
    // ticked so that the look shows a form with answers, and "Cancel" leaves without sending them.
    await text('2 more questions').click();
    await page.getByRole('checkbox', { name: /Postgres/ }).click();
    await page.getByRole('checkbox', { name: 'Orders' }).click();
    await look('question form');
    await button('Cancel').click();
};

/**
 * Keeps the whole `screen` beside its parts, because `holdMicrophone` and `speak` take it as one.
 */
const voice: Tour = async (screen, look, { computer, command }) => {
    const { page, button, text, play, show } = screen;
    await show(await computer.startSession({ title: 'Clean up', metadata: { permissionMode: 'bypassPermissions' } }));
    // The microphone and the replies are prepared before the finger goes down, as the recording
    // starts with it.
    await play('playMicrophone', { permission: 'granted', level: -20 });
    for (const line of ['gate pending 120', 'voice unsure "Delete the old logs"']) await command(line);
    const finger = await holdMicrophone(screen);
    // Matches "0:01" to "0:09" but not "0:00", so the look comes once the clock has visibly run.
    // The finger is lifted only after the look, which keeps the recording going meanwhile.
    await text(/^0:0[1-9]$/).waitFor();
    await look('recording');
    await finger.lift();
    await page.getByRole('textbox', { name: 'I heard:' }).waitFor();
    await look('heard');
    await button('Send').first().click();
    await button('Reject').waitFor();
    await look('gate');
    // The rejection closes the gate, and its closed state is a look of its own. Waiting for the
    // words of the outcome keeps the two apart.
    await button('Reject').click();
    await text('Rejected — command not executed').waitFor();
    await look('gate closed');
    for (const line of ['voice missing 9', 'task running', 'result-voice']) await command(line);
    await speak(screen);
    await text(/is getting ready/).waitFor();
    await look('spoken result');
    await button('Cancel').click();
};

const tabs: Tour = async ({ page, show }, look, { computer, command }) => {
    // The grouping is set before the session is shown, and goes from "project" to "flat" and then
    // to "machine". Each look waits for something on the screen first, since a setting may arrive
    // later than its command.
    await command('setting sessionListGrouping project');
    await show(await computer.startSession({ path: 'shop', title: 'Name the shop' }));
    await page.getByRole('tab').first().waitFor();
    await look('tabs');
    await visit(page, '/');
    await page.getByRole('button', { name: 'Create workspace in shop' }).first().waitFor();
    await look('home by project');
    await command('setting sessionListGrouping flat');
    await inSight(page, 'Name the shop').waitFor();
    await look('flat home');
    await command('setting sessionListGrouping machine');
};

const textSelection: Tour = async ({ page }, look) => {
    // The key ends in the same 7 that the address passes as `textId`. The text must be stored
    // before the visit, so that the screen finds it when it opens.
    await page.evaluate(() => localStorage.setItem('account/temp_text_7', 's# Words\n\nto pick from'));
    await visit(page, '/text-selection?textId=7');
    await inSight(page, 'to pick from').waitFor();
    await look('text selection');
};

const gallery: Tour = async ({ page }, look) => {
    // This route opens because `openPhone` turns the developer screens on.
    await visit(page, '/gallery');
    await inSight(page, 'First steps').waitFor();
    await look('gallery');
};

/**
 * Leaves out `newcomer` and `filesSidebar`, which need a phone of their own kind: one signed out,
 * the other with a wide window.
 */
export const TOURS = { home, newSession, composer, questions, voice, tabs, textSelection, gallery };

/** Only a wide window has this sidebar. */
export const filesSidebar: Tour = async ({ page, show }, look, { computer, command }) => {
    const sidebar = page.getByRole('complementary');
    // Searches only in the sidebar, and for the exact name, so that "Changes" does not also match
    // a longer label or a button elsewhere on the page.
    const button = (name: string) => sidebar.getByRole('button', { name, exact: true });
    await command('setting fileDiffsSidebar true');
    await command('setting sessionListGrouping project');
    await show(await computer.startSession({ path: 'shop' }));
    await button('Changes').waitFor();
    await look('empty sidebar');
    await button('Changes').click();
    await button('cart.ts').waitFor();
    // The first panel is chosen straight from the empty sidebar; each further one goes through
    // "Add panel".
    await button('Add panel').click();
    await look('changes panel');
    await button('All Files').click();
    await button('README.md').waitFor();
    await look('files panel');
    await button('Add panel').click();
    await button('New side chat').click();
    await button('Open full screen').waitFor();
    await look('side chat');
    await button('Open full screen').click();
    await page.getByRole('dialog').waitFor();
    await look('large side chat');
    // Sought in the dialog, because `button` looks only inside the sidebar.
    await page.getByRole('dialog').getByRole('button', { name: 'Close side chat' }).click();
    await command('setting sessionListGrouping machine');
};
