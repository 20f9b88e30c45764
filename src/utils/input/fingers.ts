import { DOUBLE_TAP_MS } from './doubleTap';

/** Two taps that are no further apart than this are a double tap of one finger. */
const SAME_PLACE = 48;
/** Whoever waits for an answer to a tap taps the same place again sooner than this. */
const IMPATIENCE_MS = 1_500;
/**
 * How many moments are kept. A row may go on moving under a finger that is held down, and the moments from before that
 * finger came down are still needed then.
 */
const MOST_KEPT = 50;

/** The moments at which something on the screen changed, too late for a finger that was already on its way. */
export class Moments {
    private readonly all: { from: number; to: number }[] = [];

    /** `at` is a reading of `performance.now()`. */
    note(at = performance.now()): void {
        this.begin(at)(at);
    }

    /** For a change that is drawn later, on a slow device much later. Returns the function to call once it is drawn. */
    begin(from = performance.now()): (to?: number) => void {
        const moment = { from, to: Number.POSITIVE_INFINITY };
        this.all.push(moment);
        if (this.all.length > MOST_KEPT) this.all.shift();
        return (to = performance.now()) => {
            moment.to = to;
        };
    }

    /**
     * Whether something changed too late to be seen by somebody who last looked at `lookedAt` and tapped at `tappedAt`.
     */
    haveSurprised(lookedAt: number, tappedAt: number): boolean {
        return this.all.some(({ from, to }) => from <= tappedAt && lookedAt - to < DOUBLE_TAP_MS);
    }
}

interface Place {
    x: number;
    y: number;
}

interface Touch extends Place {
    at: number;
    /** When the finger began to tap this place, with no other place and no long pause in between. */
    tapsSince: number;
}

const isSamePlace = (one: Place, other: Place) => Math.hypot(one.x - other.x, one.y - other.y) < SAME_PLACE;

/** The fingers that have come down on the app, wherever that was. */
export class Fingers {
    /**
     * The taps since the last rest, newest last. Whoever goes on tapping has not looked at the screen again since the
     * first of them.
     */
    private touches: Touch[] = [];
    /** The moments at which the whole screen changed: it was turned, or something that covered it has gone. */
    readonly upheavals = new Moments();
    /**
     * Added to the time of a touch, this gives a reading of `performance.now()`. On the phone it is estimated from the
     * touches, and gets more exact with each of them.
     */
    clocksApart = 0;

    cameDown(x: number, y: number, at: number): void {
        const newest = this.touches.at(-1);
        const tapsOn = newest && at - newest.at < IMPATIENCE_MS && isSamePlace(newest, { x, y });
        if (newest && at - newest.at >= DOUBLE_TAP_MS) this.touches = [];
        this.touches.push({ x, y, at, tapsSince: tapsOn ? newest.tapsSince : at });
    }

    /**
     * Whether the newest tap only goes on with tapping that began before something came up in that place, at `cameAt`.
     * Whoever still taps there after `noticedAfter` milliseconds means what has come.
     */
    isLeftOver(cameAt: number, noticedAfter: number): boolean {
        const newest = this.touches.at(-1);
        if (!newest) return false;
        const [since, at] = [newest.tapsSince + this.clocksApart, newest.at + this.clocksApart];
        return since < cameAt && at < cameAt + noticedAfter;
    }

    /**
     * Whether the newest tap was meant for a thing that its user has known since `knownSince`, and that moved at the
     * moments in `moves`. The second tap of a double tap never is.
     */
    meant(knownSince: number, moves: Moments): boolean {
        const [first] = this.touches;
        const newest = this.touches.at(-1);
        if (!first || !newest) return true;
        const isSecondTap = this.touches.some((touch) => touch !== newest && isSamePlace(touch, newest));
        const [lookedAt, tappedAt] = [first.at + this.clocksApart, newest.at + this.clocksApart];
        const isSurprised = [moves, this.upheavals].some((moments) => moments.haveSurprised(lookedAt, tappedAt));
        return knownSince <= lookedAt && !isSecondTap && !isSurprised;
    }
}

export const fingers = new Fingers();
