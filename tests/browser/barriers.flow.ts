import type { Page } from 'playwright-core';
import { expect, it, onTestFinished } from 'vitest';
import { lightTheme } from '@/constants/theme';
import { furnish, inSight, ROUTES, visit } from './support/everyScreen';
import { filesSidebar, newcomer, TOURS, type Tour } from './support/everyState';
import type { Scheme } from './support/faintColours';
import { openPhone, type Phone, TABLET } from './support/phone';
import { findBarriers, findFaint } from './support/screenReader';
import { onSessionScreen } from './support/sessionScreen';
import { openStage } from './support/stage';

const { local, app, openSignedIn } = await openStage();
const screens = await furnish(local);
/** So small that every list which can scroll does. */
const SMALL = { width: 360, height: 640 };
const LONG = { timeout: 400_000 };

const everyScreen: Tour = async ({ page }, look) => {
    await inSight(page, 'Round the cart total').waitFor();
    for (const { name, path, reach, shows } of screens) {
        await visit(page, path);
        await reach?.(page);
        await inSight(page, shows).waitFor();
        await look(name);
    }
};

/**
 * Reports only findings that last: a view that still fades in is faint, and a view that is still laid out may scroll.
 */
async function lasting(page: Page, find: () => Promise<string[]>): Promise<string[]> {
    for (let pause = 0; ; pause += 500) {
        await page.evaluate(() => new Promise((drawn) => requestAnimationFrame(() => requestAnimationFrame(drawn))));
        const found = await find();
        if (found.length === 0 || pause === 1_500) return found;
        await page.waitForTimeout(pause);
    }
}

/** Checks each state of the tours in light and in dark. Returns the paths at which the states were. */
async function check(phone: Phone, tours: Tour[]): Promise<string[]> {
    onTestFinished(phone.close);
    const { page } = phone;
    const paths: string[] = [];
    const schemes: [Scheme, Scheme] = ['light', 'dark'];
    const look = async (name: string) => {
        expect.soft(await lasting(page, () => findBarriers(page)), name).toEqual([]);
        for (const colorScheme of schemes) {
            await page.emulateMedia({ colorScheme });
            expect.soft(await lasting(page, () => findFaint(page, colorScheme)), `${name}, ${colorScheme}`).toEqual([]);
        }
        // The next state begins in the scheme that the page has now.
        schemes.reverse();
        paths.push(new URL(page.url()).pathname);
    };
    for (const tour of tours) await tour(onSessionScreen(phone), look, local);
    return paths;
}

it('nothing on a tablet shuts out a screen reader, a keyboard or weak eyes', LONG, async () => {
    await check(await openSignedIn('/', { size: TABLET }), [everyScreen, filesSidebar]);
});

it('nor anything on a small phone, at any of its addresses', LONG, async () => {
    const paths = await check(await openSignedIn('/', { size: SMALL }), [everyScreen, ...Object.values(TOURS)]);
    const isSeen = (route: string) =>
        paths.some((path) => new RegExp(`^${route.replace(/\[\w+\]/g, '[^/]+')}$`).test(path));
    expect(ROUTES.filter((route) => !isSeen(route))).toEqual([]);
});

it('nor anything on the way to an account', LONG, async () => {
    await check(await openPhone(app.url, { size: SMALL }), [newcomer]);
});

it("a faint text passes only in a theme's colour, undimmed, on a ground that suits it", async () => {
    const { page, close } = await openPhone('about:blank');
    onTestFinished(close);
    const { textLink, accent, surface } = lightTheme.colors;
    await page.setContent(`
        <p style="color: ${textLink}; background: ${surface}">link</p>
        <p style="color: ${textLink}; opacity: 0.9">dimmed</p>
        <p style="color: ${textLink}; background: ${accent}">misplaced</p>
        <p style="color: #9a9a9a; background-image: linear-gradient(#fff, #fefefe)">invented</p>`);
    const found = await findFaint(page, 'light');
    expect(found.map((line) => line.split('"')[1])).toEqual(['dimmed', 'misplaced', 'invented']);
});
