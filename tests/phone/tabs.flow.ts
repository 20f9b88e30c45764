/*
 * Leads one signed-in phone from a session through a second tab and two info pages to the recent
 * sessions, and waits at each stop for words of that page.
 */
import { test } from 'vitest';
import { openPhoneStage } from './stage';

const { local, startSignedIn } = await openPhoneStage();

test('tabs, a new chat, the page of a session and the history draw', async () => {
    await local.command('setting sessionListGrouping project');
    await local.command('activity');
    const session = await local.computer.startSession({ title: 'First', path: 'notes' });
    const phone = await startSignedIn(`/session/${session.id}`);
    await phone.shows('1 tab');
    await phone.press('New session');
    await phone.shows('2 tabs');
    for (const { id, harness } of [...local.computer.sessions.values()].slice(0, 2)) {
        phone.open(`/session/${id}/info`);
        // The info page differs by harness, so the words to wait for are chosen for each session.
        await phone.shows(harness === 'kez' ? '2 running · 1 queued' : 'Dangerously Skip Permissions');
    }
    phone.open('/session/recent');
    await phone.shows('Today', '~/notes');
});
