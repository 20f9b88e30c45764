import type { Locator } from 'playwright-core';
import type { Phone } from './phone';

export interface Place {
    x: number;
    y: number;
}

/** How long a finger that taps rests on the screen. */
const TAP_MS = 40;

/** Where a finger would come down on it. */
export async function middleOf(view: Locator): Promise<Place> {
    const { x, y, width, height } = (await view.boundingBox())!;
    return { x: Math.round(x + width / 2), y: Math.round(y + height / 2) };
}

/**
 * A finger that taps a place, whatever stands there by then. It does so at a moment by the page's own clock, so that it
 * is as quick as a person's however slow this machine is.
 */
export async function takeFinger({ page, context }: Pick<Phone, 'page' | 'context'>) {
    const pointer = await context.newCDPSession(page);
    const tellTime = () => page.evaluate(() => [performance.timeOrigin, performance.now()] as const);
    const now = async () => (await tellTime())[1];
    return {
        now,
        async tap(place: Place, at?: number): Promise<void> {
            const [origin, current] = await tellTime();
            const touched = at ?? current;
            // Whatever is pressed next would come too soon after a tap that still lies ahead.
            await page.waitForTimeout(Math.max(0, touched + TAP_MS - current));
            const timestamp = (origin + touched) / 1_000;
            await pointer.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [place], timestamp });
            const lifted = timestamp + TAP_MS / 1_000;
            await pointer.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [], timestamp: lifted });
        },
        /** Taps on and on, also from one page to the next. */
        async tapInTurn(places: readonly Place[], every: number, during: number): Promise<void> {
            const start = Date.now();
            for (let tap = 0; tap * every <= during; tap++) {
                const at = start + tap * every;
                await new Promise((resolve) => setTimeout(resolve, at - Date.now()));
                const touch = (type: 'touchStart' | 'touchEnd', touchPoints: Place[], timestamp: number) =>
                    // A page that is about to go does not answer.
                    pointer.send('Input.dispatchTouchEvent', { type, touchPoints, timestamp }).catch(() => {});
                void touch('touchStart', [places[tap % places.length]!], at / 1_000);
                void touch('touchEnd', [], (at + TAP_MS) / 1_000);
            }
        },
        /** Rests there until something has happened, and lifts. */
        async hold(place: Place, until: () => Promise<unknown>): Promise<void> {
            await pointer.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [place] });
            await until();
            await pointer.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
        },
        /** Rests there for a moment, and takes the list along. */
        async scrollFrom({ x, y }: Place, rest = () => page.waitForTimeout(200)): Promise<void> {
            await pointer.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [{ x, y }] });
            await rest();
            for (const up of [20, 40]) {
                await pointer.send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: [{ x, y: y - up }] });
            }
            // Or the list would scroll on by itself.
            await page.waitForTimeout(150);
            await pointer.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
        },
        /** When the view next moves. */
        async movementOf(view: Locator): Promise<() => Promise<number>> {
            const watched = await view.evaluateHandle((element) => {
                const start = element.getBoundingClientRect().top;
                const moved = new Promise<number>((tell) => {
                    const look = () => {
                        const isStill = Math.abs(element.getBoundingClientRect().top - start) < 1;
                        if (isStill) requestAnimationFrame(look);
                        else tell(performance.now());
                    };
                    look();
                });
                return { moved };
            });
            return () => watched.evaluate(({ moved }) => moved);
        },
    };
}
