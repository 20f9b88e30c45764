/*
 * Plays two people on two phones, Ada and Edsger, who search, ask, answer and part, and checks
 * that what one does shows on the other's screen. The tests run in order on the same accounts: the
 * request that the first one sends is cancelled by the second, and the third opens the list of
 * friends that remains. `press` acts, and `sees` waits for a text, which makes it the pause
 * between steps as well as the check.
 */
import { expect, it } from 'vitest';
import { openTestAccount } from '../../dev/computer/testAccount';
import { openPhone, type Phone, TABLET } from './support/phone';
import { openStage } from './support/stage';

const { local, app, openSignedIn } = await openStage();
const edsgersAccount = await openTestAccount(local.relay, 'edsger');
const ada = await openSignedIn('/friends/search');
const edsger = await openPhone(`${app.url}/inbox`, { ...edsgersAccount, theme: 'dark', size: TABLET });

/**
 * Of several matches the last one in the page is pressed. `exact` has no effect if the name is a
 * pattern.
 */
const press = ({ page }: Phone, name: string | RegExp) =>
    page.getByRole('button', { name, exact: true }).last().click();
const shown = ({ page }: Phone, text: string) =>
    page.getByText(text, { exact: true }).filter({ visible: true }).first();
const sees = (phone: Phone, text: string) => shown(phone, text).waitFor();
const search = (name: string) => ada.page.getByRole('textbox').fill(name);
const answer = ({ page }: Phone, name: string) => page.getByRole('alertdialog').getByRole('button', { name }).click();

it('finds nobody, oneself and a stranger, who hears of the request at once', async () => {
    await sees(edsger, 'Empty Inbox');
    await edsger.picture('inbox-empty-tablet-dark');
    await sees(ada, 'How to Find Friends');
    await local.command('social');
    await search('nobody');
    await sees(ada, 'No user found with that username');
    await search('ada');
    await press(ada, 'Add Friend');
    await sees(ada, 'You cannot send a friend request to yourself');
    await press(ada, 'OK');
    await search('marg');
    await sees(ada, 'Already Friends');
    await search('eds');
    await sees(ada, '@edsger');
    await ada.picture('friends-search');
    await press(ada, 'Add Friend');
    await sees(ada, 'Friend request sent!');
    await sees(edsger, 'Ada sent you a friend request');
    await sees(edsger, 'Friend Requests');
    await edsger.picture('inbox-tablet-dark');
});

it('cancels, denies, accepts and removes, each seen live on the other side', async () => {
    await press(ada, /@edsger/);
    await press(ada, 'Cancel friendship request');
    await answer(ada, 'Yes');
    await shown(edsger, 'Friend Requests').waitFor({ state: 'hidden' });

    // Brings both into place before the answer: Ada waits in her inbox and Edsger has Ada's
    // profile open, so what follows has to reach Ada without a reload. Ada's request is confirmed
    // by its button before she leaves the page.
    const ask = async () => {
        await ada.page.goto(`${app.url}/user/${edsgersAccount.account.id}`);
        await press(ada, 'Request friendship');
        await sees(ada, 'Cancel friendship request');
        await ada.page.goto(`${app.url}/inbox`);
        await sees(ada, '@edsger');
        await edsger.page.goto(`${app.url}/friends`);
        await press(edsger, /@ada/);
    };
    await ask();
    await press(edsger, 'Deny friendship');
    await shown(ada, '@edsger').waitFor({ state: 'hidden' });

    await ask();
    await press(edsger, 'Accept Request');
    await sees(edsger, 'Already Friends');
    await edsger.picture('user-tablet-dark');
    await sees(ada, 'You are now friends with Edsger');
    await ada.picture('inbox');

    // `Cancel` has to leave the friendship as it is, which the check at the top of the second
    // round shows; `Remove` ends it.
    for (const said of ['Cancel', 'Remove']) {
        await sees(edsger, 'Already Friends');
        await press(edsger, 'Remove Friend');
        await answer(edsger, said);
    }
    await sees(edsger, 'Request friendship');
    await shown(ada, '@edsger').waitFor({ state: 'hidden' });
    expect(edsger.errors).toEqual([]);
});

it('tells of a user who does not exist, and leaves one who cannot be loaded', async () => {
    await ada.page.goto(`${app.url}/user/nobody`);
    await sees(ada, 'User not found');
    await ada.page.goto(`${app.url}/friends`);
    await sees(ada, '@grace');
    await ada.picture('friends');
    // Set after the list is on screen, so just the request for the profile is refused and closing
    // the alert leads back to the list.
    local.relay.faults.set({ kind: 'status', at: 'GET /v1/user/{id}', status: 403 });
    await press(ada, /@grace/);
    await sees(ada, 'Failed to load user profile');
    await press(ada, 'OK');
    await sees(ada, 'My Friends');
});
