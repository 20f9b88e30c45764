/*
 * Opens the app without a signed-in stage and checks its first moments: no errors, no dependence
 * on browser storage, and the right background before any script runs.
 */
import { expect, it } from 'vitest';
import { openPhone } from './support/phone';
import { openAppAlone } from './support/stage';

const app = await openAppAlone();

it('starts without an error', async () => {
    const phone = await openPhone(app.url);
    await phone.page.getByText('Ombrix').first().waitFor();
    expect(phone.errors).toEqual([]);
    await phone.picture('start');
    await phone.close();
});

it('starts where the browser keeps nothing for it', async () => {
    // Starts on an empty page, so that the script below is registered before the app loads.
    const phone = await openPhone('about:blank');
    await phone.context.addInitScript(() => {
        // The getter throws on mere access to the storage object, before any method of it is
        // called.
        const get = () => {
            throw new DOMException('Access is denied for this document.', 'SecurityError');
        };
        for (const name of ['localStorage', 'sessionStorage']) Object.defineProperty(window, name, { get });
    });
    await phone.page.goto(app.url);
    await phone.page.getByText('Connect my computer').waitFor();
    expect(phone.errors).toEqual([]);
    await phone.close();
});

it.each(['light', 'dark'] as const)('has the ground of the %s theme before it has loaded', async (theme) => {
    const phone = await openPhone('about:blank', { theme });
    const ground = () => phone.page.evaluate(() => getComputedStyle(document.documentElement).backgroundColor);
    // Without scripts the color can come only from the page itself and its styles. The second
    // load, with scripts, gives the color to compare with.
    await phone.context.route('**/*.js', (route) => route.abort());
    await phone.page.goto(app.url);
    const before = await ground();
    await phone.context.unroute('**/*.js');
    await phone.page.goto(app.url);
    await phone.page.getByText('Connect my computer').waitFor();
    expect(before).toBe(await ground());
    await phone.close();
});
