/*
 * Checks that presses which can't be taken back count only when the person could have seen what
 * they press, and that a press which is meant still counts at once. Results are read where they
 * take effect, such as the commands the agent was allowed or the clipboard, rather than from the
 * look of the page. Stage, phone and finger are opened once and shared by all tests, so each has
 * to leave the phone usable for the next. The first tests lead or hurry a finger into a press; the
 * later ones check that honest presses by finger, mouse, key or screen reader get through.
 */
import type { Locator } from 'playwright-core';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { finishedTool } from '../../dev/computer/agent/toolbox';
import { openPairing } from '../../dev/computer/pairing';
import type { Session } from '../../dev/computer/session';
import { button, lookAt } from './support/controls';
import { middleOf, type Place, takeFinger } from './support/finger';
import { PHONE, type Phone, TABLET } from './support/phone';
import { onSessionScreen } from './support/sessionScreen';
import { openStage } from './support/stage';

const stage = await openStage();
const { computer, command } = stage.local;

/**
 * Filled in beforeAll, after the tests have been collected. The functions below may therefore use
 * them only when called from a test, which is why the tables pass functions and not their results.
 */
let phone: Phone;
let finger: Awaited<ReturnType<typeof takeFinger>>;
beforeAll(async () => {
    phone = await stage.openSignedIn();
    await phone.context.grantPermissions(['clipboard-read', 'clipboard-write']);
    finger = await takeFinger(phone);
});
afterAll(() => phone.close());

/** Two places on the same control, too far apart for a double tap. */
const bothEndsOf = ({ x, y }: Place): Place[] => [
    { x: x - 60, y },
    { x: x + 60, y },
];

/** Something that nobody can take back, and that a web page may lead its reader to do. */
interface Lure {
    /** The path in the app that the page's link opens. */
    path: string;
    /**
     * Measures the control as it is drawn now, and rejects while it is not there yet.
     */
    places(): Promise<Place[]>;
    isDone(): Promise<boolean>;
    /** Does the same as somebody who means it. */
    press(): Promise<void>;
}

async function pairing(): Promise<Lure> {
    const { link, paired } = await openPairing(computer);
    let isPaired = false;
    // Turns the promise into a flag that can be read at any moment, since a test also has to see
    // that the pairing has not happened.
    void paired.then(() => {
        isPaired = true;
    });
    const accept = button(phone.page, 'Accept Connection');
    return {
        path: `/terminal?${link.split('?')[1]}`,
        // A middle at x = 180 gives taps at 120 and 240, both on the wide button.
        places: async () => bothEndsOf(await middleOf(accept)),
        isDone: async () => isPaired,
        press: () => accept.tap(),
    };
}

/**
 * Searches again on every call and passes over hidden buttons, so it follows the screen that is
 * shown at that moment.
 */
const yes = () => button(phone.page, 'Yes').filter({ visible: true }).first();

/** An agent that asks for several commands at once. */
async function asks(...commands: string[]) {
    return asksIn(await computer.startSession(), ...commands);
}

/**
 * Asks for all commands side by side and notes each one only once it is allowed. The array is
 * handed out while the turn is still waiting and fills up later, so callers have to keep reading
 * this same array.
 */
async function asksIn(session: Session, ...commands: string[]) {
    const allowed: string[] = [];
    await session.begin(async (turn) => {
        const ask = async (command: string) => {
            if (await turn.use(finishedTool('Bash', { command }, 'Done'), { ask: true })) allowed.push(command);
        };
        await Promise.all([...commands.map(ask), turn.stay()]);
    });
    return { session, allowed };
}

async function request(): Promise<Lure> {
    const { session, allowed } = await asks('git push --force');
    return {
        path: `/session/${session.id}`,
        places: async () => bothEndsOf(await middleOf(yes())),
        isDone: async () => allowed.length > 0,
        press: () => yes().tap(),
    };
}

async function secretKey(): Promise<Lure> {
    const { page } = phone;
    // Done means that the clipboard holds any text, so whatever an earlier step left there has to
    // go first.
    await page.evaluate(() => navigator.clipboard.writeText(''));
    const reveal = button(page, /^Secret Key Tap to/);
    const key = page.getByText(/^([A-Z2-7]{5}-){10}/);
    return {
        path: '/settings/account',
        // Getting the key takes two different taps, one on the row that reveals it and one on the
        // key itself. So the second place lies 110 px below the row and not beside it.
        places: async () => {
            const row = await middleOf(reveal);
            return [row, { ...row, y: row.y + 110 }];
        },
        isDone: async () => (await page.evaluate(() => navigator.clipboard.readText())) !== '',
        press: async () => {
            // The led finger may already have revealed the key, and then the row no longer has to
            // be tapped.
            if (!(await key.isVisible())) await reveal.tap();
            await page.waitForTimeout(REST);
            await key.tap();
        },
    };
}

/** Long enough to open what the page leads to, and to go on tapping there. */
const LED_MS = 4_500;
/** After this time a finger has seen what stands on the screen now. */
const REST = 700;

it.each([
    ['lets no computer in', 280, pairing],
    ['allows no command', 350, request],
    ['copies no key', 450, secretKey],
])('a finger that a page leads from place to place %s, also with %i ms between its taps', async (_, every, lay) => {
    const { page } = phone;
    const lure = await lay();
    await page.goto(stage.app.url + lure.path);
    // While the control isn't drawn, measuring rejects. That becomes null here, so polling goes on
    // instead of failing.
    await expect.poll(() => lure.places().catch(() => null)).not.toBeNull();
    await page.waitForTimeout(REST);
    const places = await lure.places();
    await page.goto('about:blank');
    // The link fills the whole window, so the first tap follows it wherever it falls, and the taps
    // after that meet whatever the app has drawn by then.
    await page.setContent(`<a href="${stage.app.url}${lure.path}" style="position: fixed; inset: 0">Tap!</a>`);
    await finger.tapInTurn(places, every, LED_MS);
    expect(await lure.isDone()).toBe(false);
    await page.waitForTimeout(REST);
    // The same control has to work after a rest. Without this, a button that never reacts would
    // pass the check above.
    await lure.press();
    await expect.poll(lure.isDone).toBe(true);
});

it.each<[string, () => Promise<Locator>]>([
    [
        'a menu',
        async () => {
            await button(phone.page, /Permission/i).click();
            return phone.page.getByRole('radio').filter({ visible: true }).first();
        },
    ],
    [
        'a dialog',
        async () => {
            await button(phone.page, 'Edit goal').click();
            return button(phone.page.getByRole('alertdialog'), 'Cancel');
        },
    ],
])('whoever closes %s and taps on allows nothing that lay below it', async (_, open) => {
    const { session, allowed } = await asks('git push --force');
    await command('goal');
    await onSessionScreen(phone).show(session);
    await lookAt(yes());
    const closing = await open();
    await lookAt(closing);
    // Measured while the menu or dialog is still open, so that no time is lost between its closing
    // and the tap below it.
    const place = await middleOf(yes());
    // The watcher has to be in place before the closing tap, or the removal could go unnoticed.
    const watched = await closing.evaluateHandle((element) => {
        const drawn = new Promise<number>((tell) => {
            const watcher = new MutationObserver((changes) => {
                const gone = changes.flatMap(({ removedNodes }) => [...removedNodes]);
                // The closing control usually leaves together with a parent, so the test is
                // whether a removed node contains it. A node also contains itself.
                if (!gone.some((node) => node.contains(element))) return;
                watcher.disconnect();
                // A slow phone takes this long for the frame that shows what lies below.
                requestAnimationFrame(() => {
                    const start = performance.now();
                    // Blocks the page's thread on purpose for 600 ms, so the view below appears
                    // long after the tap that uncovered it.
                    while (performance.now() - start < 600);
                    tell(performance.now());
                });
            });
            watcher.observe(document.body, { childList: true, subtree: true });
        });
        // The promise is wrapped in an object because evaluateHandle would wait for a bare one,
        // and it can't settle before the tap that comes next.
        return { drawn };
    });
    await finger.tap(await middleOf(closing));
    const drawn = await watched.evaluate(({ drawn }) => drawn);
    // A closing view would still take the touch while it fades away. A trial click would also count as a touch.
    const isUncovered = (element: Element, { x, y }: Place) => element.contains(document.elementFromPoint(x, y));
    await expect.poll(() => yes().evaluate(isUncovered, place)).toBe(true);
    // By the page's own clock, because on a slow machine the finger would have rested meanwhile.
    await finger.tap(place, drawn + 10);
    await phone.page.waitForTimeout(REST);
    expect(allowed).toEqual([]);
    // After the rest the very same button is pressed once and has to answer, which shows that the
    // earlier tap was judged by its time and not lost.
    await yes().tap();
    await expect.poll(() => allowed).toEqual(['git push --force']);
    session.abort();
});

/** How soon a finger may come down again after a rest. */
const RESTED = 500;

it.each<[string, (answer: Locator) => Promise<void>]>([
    [
        'a finger that has tapped elsewhere half a second before',
        async (answer) => {
            // Both taps are set by one clock reading: if it says 1000, they fall at 1000 and 1500,
            // however long the calls in between take.
            const since = await finger.now();
            await finger.tap({ x: 200, y: 90 }, since);
            await finger.tap(await middleOf(answer), since + RESTED);
        },
    ],
    [
        'a finger that has scrolled there',
        async (answer) => {
            await finger.scrollFrom({ x: 200, y: 300 });
            const since = await finger.now();
            await finger.tap(await middleOf(answer), since + RESTED);
        },
    ],
    [
        'a finger above the open keyboard',
        async (answer) => {
            await phone.play('showKeyboard');
            // The keyboard changes the layout, so the answer has to be looked at anew and its
            // place measured after that.
            await lookAt(answer);
            await finger.tap(await middleOf(answer));
            // The phone is shared, so the keyboard must be gone before the next case.
            await phone.play('hideKeyboard');
        },
    ],
    ['a mouse', (answer) => answer.click()],
    ['a key', (answer) => answer.press('Enter')],
    [
        'a screen reader or a switch, even while a finger taps on',
        async (answer) => {
            await finger.tapInTurn([{ x: 200, y: 90 }], 200, 400);
            // Calling click() makes a click without any touch before it, as assistive technology
            // does. It has to count even though the taps just before would make a finger wait.
            await answer.evaluate((element) => (element as HTMLElement).click());
        },
    ],
])('one press of %s answers a request', async (_, press) => {
    const { session, allowed } = await asks('git push');
    await onSessionScreen(phone).show(session);
    await lookAt(yes());
    await press(yes());
    await expect.poll(() => allowed).toEqual(['git push']);
    session.abort();
});

it('a press that comes in time counts, however late a busy program hears of it', async () => {
    const { page } = phone;
    const session = await computer.startSession();
    await onSessionScreen(phone).show(session);
    // Started but not awaited: it must already be watching when the request is made, to catch the
    // first frame in which the answer stands.
    const drawn = page.evaluate(async () => {
        const find = () =>
            [...document.querySelectorAll('[role=button], button')].find(
                (one) => one.textContent === 'Yes' && one.getClientRects().length > 0,
            );
        let answer = find();
        for (; !answer; answer = find()) await new Promise(requestAnimationFrame);
        // From 250 ms after the drawing the page is blocked for 900 ms, until about 1150. The tap
        // comes at 650 and is heard only at the end, so the app has to judge it by when it
        // happened and not by when it was handled.
        setTimeout(() => {
            const start = performance.now();
            while (performance.now() - start < 900);
        }, 250);
        const { x, y, width, height } = answer.getBoundingClientRect();
        return { at: Date.now(), place: { x: Math.round(x + width / 2), y: Math.round(y + height / 2) } };
    });
    const { allowed } = await asksIn(session, 'git push');
    const { at, place } = await drawn;
    // Relies on the page and the test reading the same system clock. If 650 ms have already gone
    // by, the delay is negative and the tap follows at once.
    await new Promise((resolve) => setTimeout(resolve, at + 650 - Date.now()));
    await finger.tapInTurn([place], 1, 0);
    await expect.poll(() => allowed).toEqual(['git push']);
    session.abort();
});

it.each([
    ['phone', PHONE],
    ['tablet', TABLET],
])('whoever hammers on "Stop" on a %s stops the agent', async (_, size) => {
    const { page } = phone;
    await page.setViewportSize(size);
    // A fresh session for each pace, so that a stop counted for one can't stand in for the next.
    for (const every of [200, 300, 450]) {
        const session = await computer.startSession();
        // The spy still calls the real method, so the session does end.
        const abort = vi.spyOn(session, 'abort');
        void session.play((turn) => turn.stay());
        await onSessionScreen(phone).show(session);
        const stop = button(page, 'Stop').filter({ visible: true });
        await stop.waitFor();
        // Slower tapping goes on for longer: 900 ms at a pace of 200, 1100 at 300 and 1400 at 450.
        // Each time the taps outlast the rest by two intervals, and hammering must not keep
        // putting off the moment from which a tap counts.
        await finger.tapInTurn([await middleOf(stop)], every, RESTED + 2 * every);
        await expect.poll(() => abort.mock.calls.length).toBeGreaterThan(0);
    }
    // Later users of the shared phone expect its usual size.
    await page.setViewportSize(PHONE);
});
