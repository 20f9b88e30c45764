/*
 * Opens the app's routes with ids that lead nowhere, with things deleted under an open screen, and
 * with no relay, and checks that each screen says the right thing and has a way back. The routes
 * come from `ROUTES`, so a new route with an id needs a fitting start in `ABSENCES`. The first
 * group shares one signed-in page and returns to the home after each visit. Uncaught errors gather
 * in a list that must stay empty.
 */
import type { Page } from 'playwright-core';
import { afterAll, describe, expect, it } from 'vitest';
import { writeArtifact } from '../../dev/computer/scenes/account/artifacts';
import { inSight, ROUTES, visit } from './support/everyScreen';
import { openPhone } from './support/phone';
import { openAppAlone, openStage } from './support/stage';

const { local, app, openSignedIn } = await openStage();
const { computer } = local;
const alone = await openAppAlone();

/** What a screen says if its thing does not exist, by how the route begins. */
const ABSENCES = Object.entries({
    '/session/': 'This session has been permanently removed',
    '/machine/': 'Machine not found',
    '/user/': 'User not found',
    '/artifacts/edit/': 'Artifact not found',
    '/artifacts/': 'Failed to load artifact',
});
/**
 * The first fitting start wins, so `/artifacts/edit/` has to stand before `/artifacts/`. A route
 * that fits none makes this throw.
 */
const absenceAt = (route: string) => ABSENCES.find(([start]) => route.startsWith(start))![1];
const WITH_IDS = ROUTES.filter((route) => route.includes('['));
/**
 * Encoding keeps an id within its part of the path: `a/b` in `/user/[id]` gives `/user/a%2Fb`. A
 * route with several ids gets the same one in all places.
 */
const addressOf = (route: string, id: string) => route.replace(/\[\w+\]/g, encodeURIComponent(id));
const pathOf = (page: Page) => new URL(page.url()).pathname;
const back = (page: Page) => page.getByRole('button', { name: 'Back', exact: true }).last();

/**
 * The array that is returned goes on filling, so callers may check it at any later time. Errors
 * from before the call are not in it.
 */
function watchCrashes(page: Page): string[] {
    const crashes: string[] = [];
    page.on('pageerror', ({ message }) => crashes.push(message));
    return crashes;
}

/**
 * One press must lead to the home, so this also proves that no other screen lies between.
 */
async function leave(page: Page): Promise<void> {
    await back(page).click();
    await expect.poll(() => pathOf(page), { interval: 20 }).toBe('/');
}

describe('what is not there', async () => {
    // The page is opened while the tests are being collected and serves all tests of this group.
    const { page, close } = await openSignedIn();
    afterAll(close);
    const crashes = watchCrashes(page);
    await inSight(page, "Ada's laptop").waitFor();

    async function expectAbsence(route: string): Promise<void> {
        await inSight(page, absenceAt(route)).waitFor();
        expect(await page.getByRole('alertdialog').count(), route).toBe(0);
        await leave(page);
        expect(crashes, route).toEqual([]);
    }

    it.each([
        ['unknown', 'nobody'],
        ['inherited by every object', '__proto__'],
        ['full of signs', '../%zz?#<b>😀'],
        ['very long', 'x'.repeat(3_000)],
    ])('an id that is %s is told of, with a way back', async (_, id) => {
        // `__proto__` is there to catch a lookup in a plain object, which finds something under
        // that name although nobody stored it.
        for (const route of WITH_IDS) {
            await visit(page, addressOf(route, id));
            await expectAbsence(route);
        }
    });

    it('so is what is deleted while its screen is open', async () => {
        const { sessions, artifacts, machines } = computer.account;
        // Sessions and artifacts are made anew for each route. The machine is the computer's own
        // and comes last, after all that this computer has to create.
        const things = {
            '/session/': async () => {
                const { id } = await computer.startSession({ title: 'Doomed', path: 'app' });
                return { id, remove: () => sessions.remove(id) };
            },
            '/artifacts/': async () => {
                const id = await writeArtifact(computer, { title: 'Doomed' }, 'Words');
                return { id, remove: () => artifacts.remove(id) };
            },
            '/machine/': async () => ({ id: computer.machine.id, remove: () => machines.remove(computer.machine.id) }),
        };
        for (const [start, make] of Object.entries(things)) {
            // The page of a message closes by itself if its session has no such message.
            for (const route of WITH_IDS.filter((one) => one.startsWith(start) && !one.includes('/message/'))) {
                const { id, remove } = await make();
                const query = route.endsWith('/file') ? `?path=${btoa('src/a.txt')}` : '';
                await visit(page, addressOf(route, id) + query);
                await back(page).waitFor();
                // A message that was never drawn counts as hidden too, so the wait for Back before
                // this makes sure that the screen is there.
                await inSight(page, absenceAt(route)).waitFor({ state: 'hidden' });
                remove();
                await inSight(page, absenceAt(route)).waitFor();
                await leave(page);
            }
        }
        expect(crashes).toEqual([]);
    });

    it('a link that starts the app has the home under it, and an unknown address leads there', async () => {
        // The path decodes to a lone `%`, which is neither base64 nor a complete escape, and the
        // line is negative. The missing session must be told of all the same.
        await page.goto(`${app.url}/session/nobody/file?path=%25&line=-1`);
        await expectAbsence('/session/');
        await visit(page, '/of/a/later/version');
        await expect.poll(() => pathOf(page)).toBe('/');
    });
});

it('with the relay down every screen draws, has a way back, and calls nothing gone or empty', async () => {
    const { page, close } = await openPhone(alone.url, { credentials: local.testAccount?.credentials });
    const crashes = watchCrashes(page);
    const untrue =
        /permanently removed|not found|No sessions found|any friends yet|No artifacts yet|Empty Inbox|Not a git|unknown error/i;
    /** These screens say in a dialog why they cannot go on. */
    const telling = ['/restore', '/text-selection', '/user/[id]'];
    await inSight(page, 'Sessions').waitFor();
    for (const route of ROUTES.filter((one) => one !== '/' && one !== '/gallery')) {
        await visit(page, addressOf(route, 'somebody'));
        if (telling.includes(route)) {
            await page.getByRole('alertdialog').waitFor();
            await page.getByRole('button', { name: 'OK' }).click();
            // These two go home by themselves after the dialog. `/restore` stays open and is left
            // by Back like the others.
            if (route === '/user/[id]' || route === '/text-selection') {
                await expect.poll(() => pathOf(page)).toBe('/');
                continue;
            }
        }
        await back(page).waitFor();
        // A soft check lets the loop go on, so one run names all the routes that say something
        // untrue.
        expect.soft(await page.getByText(untrue).filter({ visible: true }).allTextContents(), route).toEqual([]);
        await leave(page);
    }
    expect(crashes).toEqual([]);
    await close();
});
