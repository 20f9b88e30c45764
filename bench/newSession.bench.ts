/*
 * Counts what the screen of a new session draws again while a message is typed, in a real browser
 * against a local relay. The watched rows are taken twice: once after loading, and once after
 * typing for the figure.
 */
import { startLocal } from '../dev/startLocal';
import { takeDrawnRows, watchRows } from '../tests/browser/support/drawnRows';
import { openPhone } from '../tests/browser/support/phone';
import { serveApp } from '../tests/browser/support/serveApp';
import { type Measurement, prepareApp } from './measure';

async function drawnWhileTyping(): Promise<number> {
    await prepareApp();
    const local = await startLocal({ testAccount: true, tempo: 0, seed: 1 });
    const app = await serveApp(local.relay.url);
    const phone = await openPhone(`${app.url}/new`, { credentials: local.testAccount?.credentials });
    const { page } = phone;
    // The watch is set before the reload, so that it is in place for the page that is typed into.
    await watchRows(page, ['new-session-panel', 'new-session-actions', 'new-session-popup']);
    await page.reload();
    await page.getByRole('button', { name: 'Agent: claude code' }).click();
    const field = page.getByPlaceholder('Ask claude code');
    await field.focus();
    await page.waitForTimeout(2_000);
    // Guards against a false zero from a watch that sees nothing. Taking the rows here also
    // separates those drawn while loading from those drawn while typing.
    if ((await takeDrawnRows(page)).length < 3) throw new Error('Not every row is watched');
    const words = 'Mend the importer';
    await page.keyboard.type(words, { delay: 30 });
    const drawn = await takeDrawnRows(page);
    // Without this check, letters that never reached the field would also give a perfect figure.
    if ((await field.inputValue()) !== words) throw new Error('The field lacks letters');
    await Promise.all([phone.close(), app.close(), local.close()]);
    return drawn.length;
}

export const measurements: Measurement[] = [
    {
        name: 'rows and pickers drawn again while the first message is typed',
        limit: 0,
        unit: 'rows',
        measure: drawnWhileTyping,
    },
];
