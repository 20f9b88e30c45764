/*
 * Finds what session screens leave behind: timers, listeners and text fields that remain after
 * many sessions were opened and closed. `countLiving` replaces the page's timer and listener
 * functions before the app starts and offers its counts as `living()`, which `atRest` reads once
 * the page has calmed down. `visitAll` compares a reading after the first visit with one after the
 * last. Timers and listeners are reported as growth, screens as the number still there.
 */
import type { Page } from 'playwright-core';
import { startLocal } from '../dev/startLocal';
import { openPhone } from '../tests/browser/support/phone';
import { serveApp } from '../tests/browser/support/serveApp';
import { onSessionScreen } from '../tests/browser/support/sessionScreen';
import { type Measurement, once, prepareApp } from './measure';

const SESSIONS = 30;
/** After this time, everything has ended that a closed screen leaves to end by itself. */
const REST_MS = 12_000;

/** Runs in the page before the app. Counts timers and listeners that were started and have not ended. */
function countLiving(): void {
    const timers = new Set<unknown>();
    const listeners: unknown[][] = [];
    const { setTimeout, setInterval, clearTimeout } = window;
    // Serves both `clearTimeout` and `clearInterval`, because browsers keep the ids of timeouts
    // and intervals in one common list.
    const stop = (id?: number) => {
        timers.delete(id);
        clearTimeout(id);
    };
    const keep = (id: unknown) => {
        timers.add(id);
        return id;
    };
    Object.assign(window, {
        setTimeout: (run: (...values: unknown[]) => void, wait?: number, ...values: unknown[]) => {
            // A timeout that fires takes itself out of the count and then runs. `id` is read when
            // the timer fires, by which time it has been assigned. An interval, in contrast,
            // counts until it is cleared.
            const id: unknown = keep(setTimeout(() => timers.delete(id) && run(...values), wait));
            return id;
        },
        setInterval: (run: () => void, wait?: number) => keep(setInterval(run, wait)),
        clearTimeout: stop,
        clearInterval: stop,
        living: () => ({
            timers: timers.size,
            listeners: listeners.length,
            screens: document.querySelectorAll('textarea').length,
        }),
    });
    // Listeners of elements are not counted, because they end with their element.
    for (const target of [window, document]) {
        // Taken before they are replaced below, and bound because the native methods find their
        // target through `this`.
        const [add, remove] = [target.addEventListener.bind(target), target.removeEventListener.bind(target)];
        const placeOf = (type: string, listener: unknown) =>
            listeners.findIndex(([on, of, by]) => on === target && of === type && by === listener);
        Object.assign(target, {
            addEventListener: (type: string, listener: EventListener, options?: AddEventListenerOptions) => {
                // A listener with `once` goes away by itself and is left out. One that is already
                // listed is not listed again, since the browser does not register it twice either.
                if (!options?.once && placeOf(type, listener) < 0) listeners.push([target, type, listener]);
                add(type, listener, options);
            },
            removeEventListener: (type: string, listener: EventListener, options?: EventListenerOptions) => {
                // The check matters for listeners that were never listed, such as those with
                // `once`. Their place is -1, and `splice(-1, 1)` would take out the last entry,
                // which belongs to another listener.
                if (placeOf(type, listener) >= 0) listeners.splice(placeOf(type, listener), 1);
                remove(type, listener, options);
            },
        });
    }
}

type Living = Record<'timers' | 'listeners' | 'screens', number>;

/** Counts the timers several times and takes the lowest number, because the engine's own timers come and go. */
async function atRest(page: Page): Promise<Living> {
    await page.waitForTimeout(REST_MS);
    const looks: Living[] = [];
    for (let look = 0; look < 10; look++) {
        looks.push(await page.evaluate('living()'));
        await page.waitForTimeout(400);
    }
    // Listeners and screens come from the last look. If the looks saw 5, 3 and 4 timers, 3 is
    // reported.
    return { ...looks.at(-1)!, timers: Math.min(...looks.map(({ timers }) => timers)) };
}

async function visitAll(): Promise<Living> {
    await prepareApp();
    const local = await startLocal({ testAccount: true, tempo: 0, seed: 1 });
    // Runs 31 times, one more than `SESSIONS`, because the first visit sets the baseline and its
    // own leftovers are not counted.
    for (let made = 0; made <= SESSIONS; made++)
        for (const scene of ['history 1000', 'images']) await local.command(scene);
    const app = await serveApp(local.relay.url);
    const phone = onSessionScreen(await openPhone(app.url, { credentials: local.testAccount?.credentials }));
    const { page } = phone;
    // Takes effect with the reload that follows, which puts the counting in place before the app
    // sets its first timer.
    await page.addInitScript(countLiving);
    await page.reload();
    await phone.text('1000 messages').first().waitFor();
    let before: Living | undefined;
    for (const session of local.computer.sessions.values()) {
        await phone.show(session);
        await page.getByAltText('moving.gif').first().waitFor();
        await phone.button('Back').last().click();
        await phone.field.waitFor({ state: 'detached' });
        // Counts only after the first visit, which sets up what all later ones share.
        before ??= await atRest(page);
    }
    const after = await atRest(page);
    await Promise.all([phone.close(), app.close(), local.close()]);
    return {
        timers: after.timers - before!.timers,
        listeners: after.listeners - before!.listeners,
        screens: after.screens,
    };
}

const visited = once(visitAll);

export const measurements: Measurement[] = (['timers', 'listeners', 'screens'] as const).map((unit) => ({
    name: `${unit} left by ${SESSIONS} sessions of 1,000 messages and pictures, opened and left`,
    limit: 0,
    unit,
    measure: async () => (await visited())[unit],
}));
