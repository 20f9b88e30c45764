import type { Locator } from 'playwright-core';
import type { Phone } from './phone';

export interface Place {
    x: number;
    y: number;
}

/** How long a finger that taps rests on the screen. */
const TAP_MS = 40;

/** The place at which a finger would touch this view. */
export async function middleOf(view: Locator): Promise<Place> {
    const { x, y, width, height } = (await view.boundingBox())!;
    return { x: Math.round(x + width / 2), y: Math.round(y + height / 2) };
}

/**
 * A finger that taps a place, whatever stands there by then. The time of a tap is set by the page's own clock, so that
 * the finger is as quick as a person's on a slow machine too.
 */
export async function takeFinger({ page, context }: Pick<Phone, 'page' | 'context'>) {
    const pointer = await context.newCDPSession(page);
    const tellTime = () => page.evaluate(() => [performance.timeOrigin, performance.now()] as const);
    const now = async () => (await tellTime())[1];
    /** Resolves to the times at which a tap begins and ends, as the browser wants them. */
    const timesOf = async (at?: number) => {
        const [origin, current] = await tellTime();
        const touched = at ?? current;
        // If the tap lies ahead, this waits until it is over. Whatever is pressed next would otherwise come too soon
        // after it.
        await page.waitForTimeout(Math.max(0, touched + TAP_MS - current));
        return [(origin + touched) / 1_000, (origin + touched + TAP_MS) / 1_000] as const;
    };
    const tap = async (place: Place, at?: number) => {
        const [timestamp, lifted] = await timesOf(at);
        await pointer.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [place], timestamp });
        await pointer.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [], timestamp: lifted });
    };
    /** Taps like a finger, but with the mouse, for which some buttons wait. */
    const click = async (place: Place, at?: number) => {
        const [timestamp, lifted] = await timesOf(at);
        const left = { ...place, button: 'left', clickCount: 1 } as const;
        await pointer.send('Input.dispatchMouseEvent', { ...left, type: 'mousePressed', timestamp });
        await pointer.send('Input.dispatchMouseEvent', { ...left, type: 'mouseReleased', timestamp: lifted });
    };
    return {
        now,
        tap,
        click,
        /** Taps the same place again after `gap` milliseconds. */
        async tapTwice(place: Place, gap: number, press = tap): Promise<void> {
            const at = await now();
            await press(place, at);
            await press(place, at + gap);
        },
        /** Goes on tapping these places in turn, also from one page to the next. */
        async tapInTurn(places: readonly Place[], every: number, during: number): Promise<void> {
            const start = Date.now();
            for (let tap = 0; tap * every <= during; tap++) {
                const at = start + tap * every;
                await new Promise((resolve) => setTimeout(resolve, at - Date.now()));
                const touch = (type: 'touchStart' | 'touchEnd', touchPoints: Place[], timestamp: number) =>
                    // A page that is about to close does not answer.
                    pointer.send('Input.dispatchTouchEvent', { type, touchPoints, timestamp }).catch(() => {});
                void touch('touchStart', [places[tap % places.length]!], at / 1_000);
                void touch('touchEnd', [], (at + TAP_MS) / 1_000);
            }
        },
        /** Rests on the place until something has happened, and lifts. */
        async hold(place: Place, until: () => Promise<unknown>): Promise<void> {
            await pointer.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [place] });
            await until();
            await pointer.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
        },
        /** Rests on the place for a moment, and then scrolls the list. */
        async scrollFrom({ x, y }: Place, rest = () => page.waitForTimeout(200)): Promise<void> {
            await pointer.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [{ x, y }] });
            await rest();
            for (const up of [20, 40]) {
                await pointer.send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: [{ x, y: y - up }] });
            }
            // Without this pause the list would scroll on by itself.
            await page.waitForTimeout(150);
            await pointer.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
        },
        /** Watches a view. The returned function resolves to the time at which the view has moved. */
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
