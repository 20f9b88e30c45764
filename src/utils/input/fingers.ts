import { DOUBLE_TAP_MS } from './doubleTap';

/** A finger that taps twice comes down within so many points. */
const SAME_PLACE = 48;
/** As far back as a finger may ask that has been held while a row went on moving. */
const MOST_KEPT = 50;

/** When something has happened of which a finger on its way knew nothing. */
export class Moments {
    private readonly all: { from: number; to: number }[] = [];

    /** At a reading of `performance.now()`. */
    note(at = performance.now()): void {
        this.begin(at)(at);
    }

    /** For what is drawn only later, on a slow device much later. Gives the function that ends it. */
    begin(from = performance.now()): (to?: number) => void {
        const moment = { from, to: Number.POSITIVE_INFINITY };
        this.all.push(moment);
        if (this.all.length > MOST_KEPT) this.all.shift();
        return (to = performance.now()) => {
            moment.to = to;
        };
    }

    /** Whether it was too late to be seen by somebody who last looked at the first time, and tapped at the second. */
    haveSurprised(lookedAt: number, tappedAt: number): boolean {
        return this.all.some(({ from, to }) => from <= tappedAt && lookedAt - to < DOUBLE_TAP_MS);
    }
}

interface Touch {
    x: number;
    y: number;
    at: number;
}

/** The fingers that have come down on the app, wherever that was. */
export class Fingers {
    /** From the last one that came down after a rest, newest last. Whoever taps on has not looked again since that one. */
    private touches: Touch[] = [];
    /** When other things came to stand all over the screen: it was turned, or something has gone that lay over it. */
    readonly upheavals = new Moments();
    /** From the clock by which touches are told to `performance.now()`. Of a phone it is known the better the more has come. */
    clocksApart = 0;

    cameDown(x: number, y: number, at: number): void {
        const newest = this.touches.at(-1);
        if (newest && at - newest.at >= DOUBLE_TAP_MS) this.touches = [];
        this.touches.push({ x, y, at });
    }

    /** Whether the newest one meant what is known since then and has moved at these moments. The second tap means nothing. */
    meant(knownSince: number, moves: Moments): boolean {
        const [first] = this.touches;
        const newest = this.touches.at(-1);
        if (!first || !newest) return true;
        const isSecondTap = this.touches.some(
            (touch) => touch !== newest && Math.hypot(touch.x - newest.x, touch.y - newest.y) < SAME_PLACE,
        );
        const [lookedAt, tappedAt] = [first.at + this.clocksApart, newest.at + this.clocksApart];
        const isSurprised = [moves, this.upheavals].some((moments) => moments.haveSurprised(lookedAt, tappedAt));
        return knownSince <= lookedAt && !isSecondTap && !isSurprised;
    }
}

export const fingers = new Fingers();
