import type { Page } from 'playwright-core';
import type { TranscriptRecord } from '../../../dev/computer/agent/dialect';

/** The transcript on a page. Its offset counts from the newest end. */
export function onTranscript(page: Page) {
    const list = page.getByTestId('transcript').filter({ visible: true });
    const frames = () =>
        page.evaluate(() => new Promise((drawn) => requestAnimationFrame(() => requestAnimationFrame(drawn))));
    return {
        list,
        frames,
        offset: () => list.evaluate((view) => view.scrollTop),
        height: () => list.evaluate((view) => view.scrollHeight),
        async scrollTo(offset: number): Promise<void> {
            await list.evaluate((view, to) => {
                view.scrollTop = to;
            }, offset);
            await frames();
        },
        /** The texts of the rows on the screen, from the top. */
        inSight: () =>
            list.evaluate((view) =>
                [...view.querySelectorAll<HTMLElement>('[style*="position: absolute"][style*="scaleY(-1)"]')]
                    .map((row) => ({ text: row.textContent ?? '', place: row.getBoundingClientRect() }))
                    .filter(({ text, place }) => text !== '' && place.bottom > 0 && place.top < innerHeight)
                    .sort((first, second) => first.place.top - second.place.top)
                    // Icons are letters of a private alphabet.
                    .map(({ text }) => text.replace(/\p{Co}/gu, '')),
            ),
    };
}

/** Lets older pages fail, but for as many as are allowed. The newest page always comes. */
export async function rationOlderPages(page: Page) {
    const ration = { allowed: 0, served: 0 };
    await page.route(/before_seq=\d{1,9}&/, (route) => {
        if (ration.served >= ration.allowed) {
            return route.fulfill({ status: 400, headers: { 'access-control-allow-origin': '*' } });
        }
        ration.served += 1;
        return route.continue();
    });
    return ration;
}

export const userRecord = (text: string): TranscriptRecord => ({
    role: 'user',
    content: { type: 'text', text },
    meta: {},
});
