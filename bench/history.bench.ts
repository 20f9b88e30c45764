/*
 * Measures how long a list of 2,000 sessions takes to appear when the running app goes back to it.
 * The list is first opened and left once, so the figure does not include loading the app or its
 * data for the first time. The clock runs inside the page, from just before the address changes
 * until a frame finds the heading `Today`.
 */
import { startLocal } from '../dev/startLocal';
import { slowDown } from '../tests/browser/support/mainThread';
import { openPhone } from '../tests/browser/support/phone';
import { serveApp } from '../tests/browser/support/serveApp';
import { type Measurement, prepareApp } from './measure';

async function openHistory(): Promise<number> {
    await prepareApp();
    const local = await startLocal({ testAccount: true, tempo: 0, seed: 1 });
    await local.command('sessions 2000');
    const app = await serveApp(local.relay.url);
    const phone = await openPhone(`${app.url}/session/recent`, { credentials: local.testAccount?.credentials });
    const { page } = phone;
    const today = page.getByRole('heading', { name: 'Today' });
    await today.waitFor();
    await page.getByRole('button', { name: 'Back' }).click();
    await today.waitFor({ state: 'detached' });
    await page.waitForTimeout(2_000);
    await slowDown(page, 4);
    const took = await page.evaluate(async () => {
        const start = performance.now();
        history.pushState(null, '', '/session/recent');
        // `pushState` fires no `popstate` by itself, so the event is sent by hand to tell the
        // app's router about the new address.
        dispatchEvent(new PopStateEvent('popstate'));
        const isDrawn = () =>
            [...document.querySelectorAll('[role=heading]')].some((each) => each.textContent === 'Today');
        do await new Promise(requestAnimationFrame);
        while (!isDrawn());
        return performance.now() - start;
    });
    await Promise.all([phone.close(), app.close(), local.close()]);
    return took;
}

export const measurements: Measurement[] = [
    { name: '2,000 sessions drawn, processor slowed four times', limit: 1_000, unit: 'ms', measure: openHistory },
];
