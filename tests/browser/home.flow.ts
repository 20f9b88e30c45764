/*
 * Drives one signed-in phone page through the home screen in a browser, against a simulated
 * computer and relay that are opened once for all tests. The tests run in order on the same page
 * and account, so sessions, the chosen layout and the current address carry over from one to the
 * next. A test therefore picks the layout it needs or relies on the one chosen before it, and goes
 * back to the home screen when it has left it. Most steps change something on the computer's side
 * and then poll the page until it shows the change. Two pages of their own are opened just for the
 * comparison of colours by day and by night.
 */
import glyphs from '@expo/vector-icons/build/vendor/react-native-vector-icons/glyphmaps/Ionicons.json';
import { describe, expect, it, onTestFinished } from 'vitest';
import { lightTheme } from '@/constants/theme';
import type { Session } from '../../dev/computer/session';
import { swipeAway } from './support/controls';
import { takeDrawnRows, watchRows } from './support/drawnRows';
import { middleOf, takeFinger } from './support/finger';
import { PHONE, TABLET } from './support/phone';
import { openStage } from './support/stage';

const { local, openSignedIn } = await openStage({ seed: 8 });
await local.command('machine kez');
const phone = await openSignedIn();
// The watcher is set up before the reload, so the page that the tests go on with has been loaded
// with it in place.
await watchRows(phone.page);
await phone.page.reload();

/**
 * With exact names, "Cancel" or "Send" cannot match a longer label that merely contains the word.
 */
const button = (name: string) => phone.page.getByRole('button', { name, exact: true });
const press = (name: string) => button(name).click();
const text = (words: string) => phone.page.getByText(words, { exact: true });

/**
 * The layout stays chosen after a test has ended, because all tests share the page. A test that
 * depends on a layout calls this first, or follows directly on one that left the right layout
 * behind.
 */
async function arrange(layout: 'Group by computer' | 'Flat List' | 'Group by Project'): Promise<void> {
    await press('Filter');
    await phone.page.getByRole('menuitem', { name: layout }).click();
}

const { accent, status, textDestructive } = lightTheme.colors;
/**
 * The keys are looked up as "#RRGGBB" in capitals, the form that glanceAt builds, so a theme
 * colour written in any other form would not be found. Two different colours count as waiting.
 */
const meanings = new Map([
    [accent, 'new results'],
    [status.working, 'waits for you'],
    [textDestructive, 'waits for you'],
]);

/** What a glance at a row tells, by the light on its name or the colour of its dot. */
async function glanceAt(text: string): Promise<string | undefined> {
    // This function runs inside the page and sees nothing of the test's variables, so the wanted
    // text is handed over as an argument. It returns "light", a CSS colour or "nothing".
    const seen = await phone.page.evaluate((wanted) => {
        // The first button in document order that contains the text wins, so the text must not
        // occur in a button further up.
        const row = [...document.querySelectorAll('[role=button]')].find((one) => one.textContent?.includes(wanted));
        const parts = [...(row?.querySelectorAll('*') ?? [])].map((part) => getComputedStyle(part));
        // A light that runs over the name is painted as a background clipped to the letters. It is
        // looked for before the dot, so it decides even if the row has a dot as well.
        if (parts.some(({ backgroundClip }) => backgroundClip === 'text')) return 'light';
        // Computed sizes are strings such as "8px". A part of 8px by 8px with a radius of 4px
        // passes, while a width of "auto" parses to NaN and fails the comparison.
        const isDot = ({ width, height, borderRadius }: CSSStyleDeclaration) =>
            width === height && Number.parseFloat(width) <= 20 && Number.parseFloat(borderRadius) > 0;
        return parts.find(isDot)?.backgroundColor ?? 'nothing';
    }, text);
    if (seen === 'light') return 'at work';
    // Turns "rgb(0, 122, 255)" into "00", "7a" and "ff"; without the padding the zero would give
    // one digit and the key would be too short. "nothing" has no digits, so red stays undefined
    // and the row counts as quiet.
    const [red, green, blue] = seen.match(/\d+/g)?.map((part) => Number(part).toString(16).padStart(2, '0')) ?? [];
    // A dot in a colour outside the map gives undefined, which equals none of the expected words,
    // so a poll keeps trying.
    return red ? meanings.get(`#${red}${green}${blue}`.toUpperCase()) : 'quiet';
}

/** An agent that works until it is told to ask, and then waits for an answer. */
function workOn(session: Session): { ask: () => void } {
    // The promise runs its callback at once, so ask is already the real resolver when it is
    // returned below. The empty function only satisfies the type until then.
    let ask = () => {};
    const asked = new Promise<void>((resolve) => {
        ask = resolve;
    });
    // Not awaited, because the turn lasts until somebody has answered, long after workOn has
    // returned. Awaiting it here would leave the caller without the ask it needs.
    void session.play(async (turn) => {
        await asked;
        await turn.use(session.toolbox.run('git log -1', 'See the last commit'), { ask: true });
    });
    return { ask };
}

describe('every layout follows a session without a reload', () => {
    // Grouped by project, the row is found by the project "notes" instead of the session's title.
    // Each case ends its own session and waits until the row is gone, so the next case can use the
    // same names. "Another one" is not ended and is there three times afterwards.
    it.each([
        ['Group by computer', 'Tidy the notes'],
        ['Flat List', 'Tidy the notes'],
        ['Group by Project', 'notes'],
    ] as const)('%s', async (layout, row) => {
        // In this order the other session's row has been drawn once this one's is there.
        await local.computer.startSession({ title: 'Another one', path: 'app' });
        const session = await local.computer.startSession({ title: 'Tidy the notes', path: 'notes' });
        await arrange(layout);
        await expect.poll(() => glanceAt(row)).toBe('quiet');
        local.computer.choose(session);
        // Takes away what was drawn while the session appeared and the layout changed, so that the
        // next call returns only what the work itself has caused.
        await takeDrawnRows(phone.page);

        const { ask } = workOn(session);
        await expect.poll(() => glanceAt(row)).toBe('at work');
        const { machines } = local.testAccount!.account;
        // Reports every machine as active once more. Such a report must not lead to a redrawn row,
        // which the expectation below would show as an extra entry.
        for (const { id } of machines.list()) machines.setActive(id, true);
        // That something is not drawn cannot be polled for, so the page gets a fixed time in which
        // a superfluous redraw would show up.
        await phone.page.waitForTimeout(300);
        // Only that row is drawn again, and no row for a computer's sign of life.
        expect(await takeDrawnRows(phone.page)).toEqual([expect.stringContaining(row)]);

        ask();
        await expect.poll(() => glanceAt(row)).toBe('waits for you');
        await local.command('answer yes');
        await expect.poll(() => glanceAt(row)).toBe('new results');
        await session.end('test');
        await text(row).waitFor({ state: 'detached' });
        expect(phone.errors).toEqual([]);
    });
});

it('Tab goes down the screen, also past sessions that have just begun', async () => {
    await arrange('Flat List');
    for (const title of ['Begun first', 'Begun second', 'Begun last']) {
        await local.computer.startSession({ title, path: 'app' });
        // Waiting for each row before the next session starts makes the rows appear one by one,
        // with the newest on top. Focus has to follow their places on the screen and not the order
        // in which they were added.
        await text(title).waitFor();
    }
    const focused = () => phone.page.evaluate(() => document.activeElement?.textContent);
    // The name is not matched exactly here, because a row's accessible name may hold more than its
    // title.
    await phone.page.getByRole('button', { name: 'Begun last' }).focus();
    for (const title of ['Begun second', 'Begun first']) {
        await phone.page.keyboard.press('Tab');
        expect(await focused()).toContain(title);
    }
});

it('follows the system from day to night and back, whatever is drawn in that moment', async () => {
    await arrange('Flat List');
    const session = await local.computer.startSession({ title: 'Never at rest', path: 'app' });
    let isThinking = false;
    // Flips the state every 20 ms, so that rows are being redrawn at the very moment the colours
    // change.
    const unrest = setInterval(() => {
        isThinking = !isThinking;
        session.record.setActivity(true, isThinking);
    }, 20);
    // Also stops the timer when an expectation fails, since it would otherwise go on writing to
    // the session during the later tests.
    onTestFinished(() => clearInterval(unrest));
    const color = () => text('Sessions').evaluate((title) => getComputedStyle(title).color);
    // The colour by day is the yardstick, so the page has to be in the light theme here. Below,
    // any other colour counts as dark.
    const day = await color();
    for (const colorScheme of ['dark', 'light', 'dark', 'light'] as const) {
        await phone.page.emulateMedia({ colorScheme });
        await expect.poll(async () => ((await color()) === day ? 'light' : 'dark')).toBe(colorScheme);
    }
    // The timer has to stop before the session ends, or it would report activity for a session
    // that is over.
    clearInterval(unrest);
    await session.end('test');
});

it('by day has the same colours whether it was opened by day or by night', async () => {
    const coloursBy = async (theme: 'light' | 'dark') => {
        const { page, close } = await openSignedIn('/', { theme, size: TABLET });
        onTestFinished(close);
        // The list has to be drawn in the theme the page was opened with before the switch, or the
        // night page would have nothing dark to leave behind. Several sessions have this title,
        // hence the first.
        await page.getByText('Another one').first().waitFor();
        await page.emulateMedia({ colorScheme: 'light' });
        // Returns a function and not the colours themselves, so that each poll reads both pages
        // afresh.
        return () =>
            page.locator('#root *').evaluateAll((views) =>
                views.map((view) => {
                    const { color, backgroundColor } = getComputedStyle(view);
                    return `${color} on ${backgroundColor}`;
                }),
            );
    };
    const [day, night] = [await coloursBy('light'), await coloursBy('dark')];
    const differences = async () => {
        const expected = await day();
        // Elements are compared by their position in the document, which works because both pages
        // show the same account at the same size and so draw the same tree.
        return (await night()).filter((colours, at) => colours !== expected[at]);
    };
    await expect.poll(differences).toEqual([]);
});

it('a tap on the microphone starts a session there, unless it is taken back', async () => {
    await arrange('Group by computer');
    const microphone = button('Start a voice session on this computer');
    // So slow that the session which nobody waits for any more comes to none of the next tests.
    await local.command('spawn slow 600');
    // "Cancel" appears under the finger, and quick taps must not press it. Both taps come from the page itself, because
    // a busy machine may pause between two steps of the test.
    await microphone.evaluate(async (pressed: HTMLElement) => {
        // The place is measured before the tap, because the layout may change as soon as the start
        // begins.
        const { x, y, width, height } = pressed.getBoundingClientRect();
        pressed.click();
        await new Promise((resolve) => setTimeout(resolve, 250));
        // Looks up whatever now lies under the same point, as a second tap of a resting finger
        // would. After 250 ms this may be another button than the one pressed first.
        const there = document.elementFromPoint(x + width / 2, y + height / 2);
        there?.closest<HTMLElement>('[role=button]')?.click();
    });
    // If the second tap had reached "Cancel", the start would have been taken back and this text
    // would not stay.
    await text('Starting Claude Code…').waitFor();
    expect([await microphone.isDisabled(), await phone.play('isKeptAwake')]).toEqual([true, true]);
    await press('Cancel');
    await text('Preparing a voice session…').waitFor({ state: 'detached' });
    // Taking the start back has to undo both effects: the microphone can be pressed again and the
    // phone may sleep.
    expect([await microphone.isDisabled(), await phone.play('isKeptAwake')]).toEqual([false, false]);

    // Ends the slow starts, so that the next tap leads to a session.
    await local.command('spawn ok');
    await microphone.click();
    await phone.page.waitForURL(/\/session\/[^/]+$/);
    // The last part of the address is the session's id, with which the computer's own record is
    // found. The microphone belongs to the computer and not to a project, so the session starts in
    // the home folder.
    const opened = local.computer.sessions.get(phone.page.url().split('/').at(-1)!);
    expect(opened?.path).toBe(local.computer.scratch.home);
    await text('Tap the microphone to send').waitFor();
    await press('Cancel');
    await text('Tap the microphone to send').waitFor({ state: 'detached' });
    await phone.page.goBack();
});

it('nobody is recorded who has gone to another session before the new one could record', async () => {
    await local.computer.startSession({ title: 'Elsewhere', path: 'app' });
    await text('Elsewhere').waitFor();
    // The layout by computer still stands from the test before, and with it this button.
    const microphone = button('Start a voice session on this computer');
    const seen = () => phone.page.getByText('Tap the microphone to send').count();

    // Keeps the launch waiting until release is called, so the change to the other session surely
    // happens while the new one is still starting.
    const release = local.computer.launches.hold();
    const running = local.computer.sessions.size;
    await microphone.click();
    await text('Elsewhere').click();
    await phone.page.waitForURL(/\/session\/[^/]+$/);
    const elsewhere = phone.page.url();
    release();
    // The new session has to exist before the silence is judged; otherwise the wait below could
    // pass merely because nothing had started yet.
    await expect.poll(() => local.computer.sessions.size).toBe(running + 1);
    await phone.page.waitForTimeout(1_500);
    expect([phone.page.url(), await seen()]).toEqual([elsewhere, 0]);
    await phone.page.goBack();

    // Now the session opens at once, but the list of sessions answers 4 seconds late. The user
    // leaves in the gap between the new screen and the moment it could record.
    const endDelay = local.relay.faults.set({ kind: 'delay', at: 'GET /v1/sessions', ms: 4_000 });
    await microphone.click();
    await phone.page.waitForURL(/\/session\/[^/]+$/);
    expect(phone.page.url()).not.toBe(elsewhere);
    await phone.page.goBack();
    await text('Elsewhere').click();
    await phone.page.waitForURL(elsewhere);
    await phone.page.waitForTimeout(1_500);
    expect(await seen()).toBe(0);
    endDelay();
    await phone.page.goBack();
});

it('a swipe uncovers the way into the archive, and a tap covers it again', async () => {
    await arrange('Flat List');
    await local.computer.startSession({ title: 'Put me away', path: 'app' });
    // Measured before the swipe, because the row moves. The tap later lands 20 px from its left
    // and 10 px from its upper edge.
    const box = (await text('Put me away').boundingBox())!;
    const swipe = () => swipeAway(phone.page, text('Put me away'));
    await swipe();
    await phone.page.mouse.click(box.x + 20, box.y + 10);
    await button('Archive Session').waitFor({ state: 'detached' });
    // The tap may only cover the button again. Had it also opened the session, the path would no
    // longer be "/".
    expect(new URL(phone.page.url()).pathname).toBe('/');
    await swipe();
    await press('Archive Session');
    await text('Put me away').waitFor({ state: 'detached' });
    await press('Show archived');
    await text('Put me away').waitFor();
    await press('Hide archived');
});

it('is not drawn while another screen covers it, and has caught up when it is back', async () => {
    await arrange('Flat List');
    await local.computer.startSession({ title: 'In front', path: 'app' });
    await text('In front').click();
    // Icons are characters of a font, so the pencil that marks a draft can be found as text once
    // its code point is known.
    const pencil = String.fromCodePoint(glyphs.pencil);
    const marked = phone.page.locator('[role=button]', { hasText: 'In front' }).filter({ hasText: pencil });
    await phone.page.getByPlaceholder('Type a message ...').fill('Half a thought');
    // The draft must have been stored before the count below, or the missing mark would prove
    // nothing about the covered list.
    await phone.page.waitForFunction(() => JSON.stringify(localStorage).includes('Half a thought'));
    expect(await marked.count()).toBe(0);
    await press('Back');
    await marked.waitFor();
});

it('a project shows all its worktrees on demand, and begins a new one', async () => {
    await arrange('Group by Project');
    await local.command('sessions 5 worktrees 5');
    const toggle = button('Show all 5 workspaces');
    await toggle.click();
    await button('Show fewer').click();
    await toggle.waitFor();

    await press('Create workspace in app');
    await phone.page.waitForURL('**/new');
    // The stored text has one character in front of the JSON, which is cut off before parsing. A
    // null worktreeKey goes with a worktree that does not exist yet.
    const form = await phone.page.evaluate(() => localStorage.getItem('account/new-session-draft-v1'));
    expect(JSON.parse(form!.slice(1))).toMatchObject({ sessionType: 'worktree', worktreeKey: null });
    await phone.page.goBack();
});

it('a double tap on the "+" of a project opens the form, and sends nothing from it', async () => {
    const { page } = phone;
    // Six more projects make the list longer, so the last "+" stands further down.
    for (const path of ['blog', 'docs', 'notes', 'shop', 'site', 'tools']) await local.computer.startSession({ path });
    const add = page.getByRole('button', { name: /^Create workspace in / }).last();
    // Screens that are covered stay in the page, so only a visible "Send" counts.
    const send = button('Send').filter({ visible: true });
    await add.click();
    await page.getByPlaceholder(/^Ask /).fill('Half a thought');
    const { y } = await middleOf(send);
    await page.goBack();
    // At this height "Send" comes up where "+" stands.
    const place = await middleOf(add);
    // "Send" moves with the lower edge of the window. If it stood at 700 and "+" at 500, the
    // window would become 200 px lower and "Send" would come up at 500.
    await page.setViewportSize({ ...PHONE, height: PHONE.height + place.y - y });
    const finger = await takeFinger(phone);
    const { size } = local.computer.sessions;
    for (const gap of [60, 150, 300]) {
        await finger.tapTwice(place, gap);
        await page.waitForURL('**/new');
        // These two checks keep the test honest: "Send" lies exactly under the finger and is
        // enabled, so a second tap that got through would have started a session and changed the
        // count.
        expect((await middleOf(send)).y).toBe(place.y);
        expect(await send.isEnabled()).toBe(true);
        await page.goBack();
        await add.waitFor();
    }
    expect(local.computer.sessions.size).toBe(size);
    await page.setViewportSize(PHONE);
});

it('leads back to a computer that is offline, with or without its sessions', async () => {
    await arrange('Group by computer');
    // First the computer is offline without running sessions. "Show archived" then brings the
    // ended ones back, and the way to help has to be there as well.
    for (const session of local.computer.sessions.values()) if (session.running) await session.end('test');
    await local.command('machine offline');
    await text('Open Ombrix on your computer').waitFor();
    await press('Show archived');
    await phone.page.getByRole('button', { name: "Ada's laptop is offline" }).click();
    await phone.page.waitForURL('**/troubleshoot');
    await phone.page.goBack();
    expect(await button('Start a voice session on this computer').isDisabled()).toBe(true);
    await local.command('machine online');
    await text("Ada's laptop is offline").waitFor({ state: 'detached' });
    await press('Hide archived');
});

it('offers newer code as soon as it is there', async () => {
    await phone.play('offerCodeUpdate', { id: 'u1' });
    await phone.play('setAppState', 'background');
    await phone.play('setAppState', 'active');
    // The wait for the load begins before the click, because a fast reload could be over before a
    // later wait had started.
    const loaded = phone.page.waitForEvent('load');
    await phone.page.getByRole('button', { name: 'Update available' }).click();
    await loaded;
    expect(phone.errors).toEqual([]);
});
