/*
 * Walks through the composer's popups in the light and the dark theme and takes a picture of each
 * state. The scenes are set on the stage before the session is taken, and both themes open that
 * same session on a screen of their own. Within a pass the steps build on each other: a popup is
 * closed, or the field emptied, before the next state is set up.
 */
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { drawBadge } from '../../dev/computer/scratch/png';
import { PHONE, TABLET } from './support/phone';
import { findUnnamed } from './support/screenReader';
import { openSession } from './support/sessionScreen';
import { openStage } from './support/stage';

const stage = await openStage({ seed: 12 });
for (const scene of ['history 12', 'limits', 'full-context 96']) await stage.local.command(scene);
const session = await stage.local.computer.session();

const HEADER_HEIGHT = 44;

it.each(['light', 'dark'] as const)('keeps its popups in sight and its controls named, in %s', async (theme) => {
    const screen = await openSession(stage, session, { theme });
    const { page, field, button } = screen;
    const look = async (name: string, popup?: ReturnType<Page['locator']>) => {
        if (popup) {
            await popup.waitFor();
            // The popup may still be moving or have no box yet, so its upper edge is asked for
            // until it lies below the header.
            await expect.poll(async () => (await popup.boundingBox())?.y).toBeGreaterThan(HEADER_HEIGHT);
        }
        await page.waitForTimeout(300);
        await screen.picture(`composer-${name}-${theme}`);
        if (popup && theme === 'light') expect(await findUnnamed(page)).toEqual([]);
    };
    // The share of the context comes from the last scene, so its button shows that the session's
    // state has arrived.
    await button('96% context').waitFor();
    await look('empty');
    await button(/^MODEL/).tap();
    await look('models', page.getByRole('radiogroup'));
    await screen.play('pressBack');

    await screen.play('showKeyboard', 320);
    await field.fill('/');
    await look('commands', button(/^\/compact/));
    await field.fill('Why does the importer skip the last line? These two show what I see. '.repeat(4));
    await button('Add photo').tap();
    // The wait for the chooser starts together with the tap; begun afterwards, it could miss the
    // event.
    const [chooser] = await Promise.all([page.waitForEvent('filechooser'), button('Photo Library').tap()]);
    const buffer = drawBadge(120, [33, 99, 214], [245, 215, 110]);
    await chooser.setFiles(['a.png', 'b.png'].map((name) => ({ name, buffer, mimeType: 'image/png' })));
    // The files go in as PNG, yet the button to wait for names `b.jpg`. It belongs to the second
    // picture.
    await look('pictures', button('Delete b.jpg'));
    await screen.play('hideKeyboard');
    await field.fill('');

    for (const [name, size] of [
        ['sideways', { width: 740, height: 360 }],
        ['tablet', TABLET],
    ] as const) {
        await page.setViewportSize(size);
        await button('Stop').waitFor();
        await look(`${name}-closed`);
        await button(/^PERMISSION MODE/).tap();
        // A menu without room for all its entries is scrolled to the chosen one.
        await look(
            name,
            page.getByRole('radiogroup', { name: 'PERMISSION MODE' }).getByRole('radio', { checked: true }),
        );
        await screen.play('pressBack');
        // The next size has to start from the phone's layout again, which the MODEL button shows
        // to be back.
        await page.setViewportSize(PHONE);
        await button(/^MODEL/).waitFor();
    }
    expect(screen.errors).toEqual([]);
    await screen.close();
});
