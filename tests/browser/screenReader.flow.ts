/*
 * Tests that somebody who cannot see the screen finds a waiting session, answers its request by
 * keyboard or screen reader, and hears what comes of it. `listen` is put into the page and
 * collects announcements in a global list, which the tests read back from outside. It has to run
 * before the change that is to be heard, and a newly loaded page would lose the list.
 */
import { expect, it } from 'vitest';
import { lookAt } from './support/controls';
import { onSessionScreen, openSession } from './support/sessionScreen';
import { openStage } from './support/stage';

const { local, openSignedIn } = await openStage();
// A second session, so that the one that waits has to be told apart from another.
await local.computer.startSession({ title: 'Somebody else' });

/** Notes what a screen reader announces by itself. Runs in the page. */
function listen(): void {
    const heard: string[] = [];
    Object.assign(globalThis, { heard });
    // Watches text changed in place as well as nodes added or removed. A changed text node is no
    // element, so the search for its live region starts at its parent. One announcement may be
    // noted several times, which is why the tests ask only whether the list contains it.
    new MutationObserver((changes) => {
        for (const { target } of changes) {
            const region = (target instanceof Element ? target : target.parentElement)?.closest('[aria-live=polite]');
            // What has faded away is not announced.
            if (!region?.checkVisibility({ visibilityProperty: true })) continue;
            if (region.textContent && !region.closest('[aria-hidden=true]')) heard.push(region.textContent);
        }
    }).observe(document, { subtree: true, childList: true, characterData: true });
}

it('without looking one finds who waits, hears the request, answers, and hears the answer', async () => {
    const session = await local.computer.startSession({ title: 'Look back' });
    await session.begin((turn) => turn.say('First I read [the rules](https://example.com/rules).'));
    // This turn stops at the request until the page answers it further below, and its last words
    // depend on that answer.
    await session.begin(async (turn) => {
        const outcome = await turn.use(session.toolbox.run('git log --oneline -3', 'See the last commits'), {
            ask: true,
        });
        await turn.say(outcome ? 'Three commits since Monday.' : 'All right, I leave it.');
    });
    const screen = onSessionScreen(await openSignedIn());
    const { page, button } = screen;
    await page.evaluate(listen);
    const heard = () => page.evaluate(() => (globalThis as unknown as { heard: string[] }).heard);
    /** The places of these words in the order in which the transcript is read. */
    const read = async (...words: string[]) => {
        // The snapshot lists the content as assistive technology gets it, so a position in it is a
        // place in the reading order. A missing word gives -1.
        const tree = await page.getByTestId('transcript').ariaSnapshot();
        return words.map((word) => tree.indexOf(word));
    };
    // Places must rise strictly from 0 on: `[4, 9]` passes, while `[9, 4]` fails, and so does
    // `[-1, 9]`, because the first place is compared with -1.
    const inOrder = (places: number[]) => places.every((place, at) => place > (places[at - 1] ?? -1));

    await page.getByRole('button', { name: /Look back.*permission required/i }).click();
    await button('Yes').waitFor();
    await expect.poll(async () => inOrder(await read('git log --oneline', 'Yes'))).toBe(true);
    await lookAt(button('Yes'));
    // Tab takes the same way: from the field it leads back to the newest entry first.
    await screen.field.focus();
    const passed: (string | null)[] = [];
    // The words only name the five stops, they are not compared. Checked are the third stop,
    // `passed[2]`, and the fifth, `passed[4]`.
    for (const _ of ['No', 'Yes, always', 'Yes', 'the command', 'the link']) {
        await page.keyboard.press('Shift+Tab');
        passed.push(await page.evaluate(() => document.activeElement!.textContent));
    }
    expect([passed[2], passed[4]]).toEqual(['Yes', 'the rules']);
    // As Firefox has a screen reader click: no pointer comes down for it.
    await screen.field.click();
    await button('Yes').evaluate((yes) => yes.dispatchEvent(new PointerEvent('click', { detail: 1, bubbles: true })));
    await expect.poll(heard).toContain('online');
    await expect.poll(async () => inOrder(await read('git log --oneline', 'Three commits'))).toBe(true);
});

it('who reads further up still hears that the agent waits, and that it has answered', async () => {
    const session = await local.computer.startSession({ title: 'Long talk' });
    // Eighty paragraphs make the transcript long enough to scroll.
    await session.begin((turn) => turn.say('A line of the answer.\n\n'.repeat(80)));
    const { page, field, close } = await openSession({ openSignedIn }, session);
    const details = page.getByTestId('composer-status');
    await details.waitFor();
    await field.hover();
    // The wheel turns whatever lies under the pointer, so the pointer has to be over the
    // transcript. A negative distance scrolls up.
    await page.getByTestId('transcript').hover();
    await page.mouse.wheel(0, -400);
    await details.waitFor({ state: 'hidden' });
    // Listens only from here on, when the status is already hidden, so what is heard belongs to
    // the turns below.
    await page.evaluate(listen);
    const heard = () => page.evaluate(() => (globalThis as unknown as { heard: string[] }).heard);
    await session.begin((turn) => turn.say('And one more thing.'));
    await expect.poll(heard).toContain('online');
    await session.begin((turn) =>
        turn.use(session.toolbox.run('git push', 'Send the commits'), { ask: true }).then(() => {}),
    );
    await expect.poll(heard).toContain('permission required');
    // The status at the composer is still hidden, and `listen` skips hidden regions, so the
    // announcement must have come from elsewhere on the page.
    expect(await details.isVisible()).toBe(false);
    await close();
});
