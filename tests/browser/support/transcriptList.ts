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
                    // Icons are characters of a private area of Unicode.
                    .map(({ text }) => text.replace(/\p{Co}/gu, '')),
            ),
    };
}

/** Notes in every frame how far the line is from where it was. Runs in the page. */
export function watchLine(view: Element, line: string): void {
    const watch = String(Math.random());
    view.setAttribute('data-watch', watch);
    let found: Element | undefined;
    const place = () => {
        if (!found?.isConnected || found.textContent !== line) {
            found = [...view.querySelectorAll('div')].find(({ textContent }) => textContent === line);
        }
        return found?.getBoundingClientRect().top ?? Number.POSITIVE_INFINITY;
    };
    const start = place();
    let farthest = 0;
    const look = () => {
        if (view.getAttribute('data-watch') !== watch) return;
        const isShown = view.getClientRects().length > 0;
        if (isShown) farthest = Math.max(farthest, Math.abs(place() - start));
        view.setAttribute('data-moved', String(farthest));
        requestAnimationFrame(look);
    };
    look();
}

/** Lets requests for older pages fail, except for as many as are allowed. The newest page always comes. */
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
