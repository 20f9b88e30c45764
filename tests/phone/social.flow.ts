/*
 * Draws the screens for documents and for other people from data that local commands have put into
 * the account. Each test runs its commands before it starts its phone, then moves on by presses
 * and links.
 */
import { test } from 'vitest';
import { openPhoneStage } from './stage';

const { local, startSignedIn } = await openPhoneStage();

test('documents are listed, read, edited and written', async () => {
    await local.command('artifacts');
    const phone = await startSignedIn('/artifacts');
    await phone.shows('Untitled');
    await phone.press('Release checklist');
    await phone.shows('Before the release');
    await phone.press('Edit Artifact');
    await phone.type('CONTENT', 'Shipped');
    // The new content is left to settle before it is saved.
    await phone.rest();
    await phone.press('Save');
    await phone.shows('Shipped');
    phone.open('/changelog');
    await phone.shows('Your agents in your pocket');
});

test('the inbox, a user and a search draw', async () => {
    await local.command('social');
    await local.command('feed 1');
    const phone = await startSignedIn('/inbox');
    await phone.shows('News number 1', 'Grace sent you a friend request', '@margaret');
    await phone.press('@margaret');
    await phone.shows('Flew to the moon', 'Already Friends');
    phone.open('/friends/search');
    // A part of the name must be enough to find the user, and no press starts the search.
    await phone.type('Enter username...', 'eds');
    await phone.shows('@edsger');
});
