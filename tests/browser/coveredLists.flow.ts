/*
 * Checks that a list of sessions still shows its rows after a session was opened from it in
 * mid-scroll. Sixty sessions make the list long enough to run. Each case scrolls down, presses a
 * row, lets the session's screen cover the list, goes back and counts the rows again.
 */
import { expect, it } from 'vitest';
import { openStage } from './support/stage';

const { local, openSignedIn } = await openStage();
await local.command('sessions 60');
const { page } = await openSignedIn();

const MIDDLE = { x: 200, y: 500 };

/** The rows of sessions on the screen. */
const rowsInSight = page.locator('[role=button]', { hasText: /\(\d+\)/ }).filter({ visible: true });
/**
 * Counts the rows that lie wholly between y = 500 and the lower edge of the window. A list that
 * comes back blank there gives 0.
 */
const countRowsInSight = () =>
    rowsInSight.evaluateAll(
        (rows, { y }) =>
            rows.filter(
                (row) => row.getBoundingClientRect().top > y && row.getBoundingClientRect().bottom < innerHeight,
            ).length,
        MIDDLE,
    );

/**
 * Presses a row while its list is still scrolling. The browser reports the scrolling only when the session's screen has
 * covered the list.
 */
const pressWhileItRuns = () =>
    rowsInSight.last().evaluate(async (row) => {
        let list = row as HTMLElement;
        while (getComputedStyle(list).overflowY !== 'auto') list = list.parentElement!;
        const keepToItself = (event: Event) => event.stopImmediatePropagation();
        // Capturing at the window comes before the listeners further down, so the list's own code
        // hears of no scrolling for now.
        addEventListener('scroll', keepToItself, true);
        (row as HTMLElement).click();
        list.scrollTop -= 2_000;
        // A covered list has no height. The loop looks once a frame until that is so, and then one
        // late event reports the scrolling.
        while (list.clientHeight > 0) await new Promise(requestAnimationFrame);
        removeEventListener('scroll', keepToItself, true);
        list.dispatchEvent(new Event('scroll'));
    });

it.each([
    ['the home', '/'],
    ['the history of sessions', '/session/recent'],
])('%s is there again after a session was opened from it while it ran', async (_, path) => {
    await page.goto(new URL(path, page.url()).href);
    await expect.poll(countRowsInSight).toBeGreaterThan(3);
    if (path === '/') await page.getByRole('button', { name: 'Show archived' }).click();
    await page.mouse.move(MIDDLE.x, MIDDLE.y);
    await page.mouse.wheel(0, 2_500);
    await page.waitForTimeout(300);
    await expect.poll(countRowsInSight).toBeGreaterThan(3);
    await pressWhileItRuns();
    await page.waitForTimeout(300);
    await page.goBack();
    await page.waitForTimeout(300);
    await expect.poll(countRowsInSight).toBeGreaterThan(3);
});
