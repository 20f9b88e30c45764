/*
 * Runs the home screen on signed-in phones: its list, a hurried double tap, a rename, the sidebar,
 * dragging with a mouse and endless movement. The tests share one stage. Commands to `local`
 * change what the relay holds, and the phone is then asked what it shows.
 */
import { expect, test } from 'vitest';
import { openPhoneStage } from './stage';

const { local, startSignedIn } = await openPhoneStage();

test('the home shows what the relay holds and follows it', async () => {
    const phone = await startSignedIn();
    await phone.shows("Ada's laptop");
    await local.command('history 20');
    await phone.shows('20 messages');
});

test('a quick second tap on the gear opens no second settings', async () => {
    const phone = await startSignedIn();
    await phone.shows('Sessions');
    // Both presses are under way before either is awaited, so the second can land while the first
    // is still opening the screen.
    await Promise.all([phone.press('Settings'), phone.press('Settings')]);
    await phone.shows('Appearance');
    expect(phone.texts().filter((text) => text === 'Appearance')).toHaveLength(1);
});

test('a computer is renamed from its page', async () => {
    const phone = await startSignedIn(`/machine/${local.computer.machine.id}`);
    await phone.press('Rename Machine');
    await phone.type('Rename Machine', 'Studio');
    await phone.press('Rename');
    await phone.shows('Studio');
});

test('the sidebar comes and goes with the width of the window', async () => {
    const phone = await startSignedIn();
    await phone.shows('Sessions');
    // 768 and 767 pin the limit from both sides, and the order makes the sidebar go, return and go
    // again in one running app.
    for (const [width, hasSidebar] of [
        [1280, true],
        [640, false],
        [768, true],
        [767, false],
    ] as const) {
        phone.resize(width, 800);
        // "Zen mode" puts the sidebar away, so it is only there beside one.
        await expect.poll(() => phone.labels().includes('Zen mode'), { message: `${width}` }).toBe(hasSidebar);
        // Faults are read after the drawing has settled, so that late effects of the new width
        // count too.
        await phone.rest();
        expect(phone.faults()).toEqual([]);
    }
});

test('in the flat list a mouse that has dragged a row leaves an app that hears', async () => {
    await local.command('setting sessionListGrouping flat');
    await local.command('sessions 3');
    const phone = await startSignedIn();
    // An empty list would give an empty set and fail, so at least one row must be draggable.
    await expect.poll(() => new Set(phone.isStuckAfterMouse())).toEqual(new Set([false]));
});

test('below another screen no name and no dot goes on moving', async () => {
    await local.command('setting sessionListGrouping project');
    await local.command('session thinking');
    await local.command('session permission');
    const phone = await startSignedIn();
    // Without this count of 2, the 0 further down would also pass on a home that had drawn nothing
    // yet.
    await expect.poll(phone.countEndless).toBe(2);
    phone.open('settings');
    await phone.shows('Account');
    expect(phone.countEndless()).toBe(0);
    await phone.press('Back');
    await expect.poll(phone.countEndless).toBe(2);
});
