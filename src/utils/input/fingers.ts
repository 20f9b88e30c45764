import { DOUBLE_TAP_MS } from './doubleTap';

/** A finger that taps twice comes down within so many points. */
const SAME_PLACE = 48;
/** As far back as a finger may ask that has been held while a row went on moving. */
const MOST_KEPT = 50;

/** When something has happened of which a finger on its way knew nothing. */
export class Moments {
    private readonly all: number[] = [];

    /** All times are readings of `performance.now()`. */
    note(at = performance.now()): void {
        this.all.push(at);
        if (this.all.length > MOST_KEPT) this.all.shift();
    }

    /** Whether a finger that came down at this time still meant what had been there before. */
    haveSurprised(fingerAt: number): boolean {
        return this.all.some((at) => at <= fingerAt && fingerAt - at < DOUBLE_TAP_MS);
    }
}

interface Touch {
    x: number;
    y: number;
    at: number;
}

/** The fingers that have come down on the app, wherever that was. */
export class Fingers {
    /** Newest last. */
    private touches: readonly Touch[] = [];
    /** When other things came to stand all over the screen: it was turned, or something has gone that lay over it. */
    readonly upheavals = new Moments();

    cameDown(x: number, y: number, at: number): void {
        this.touches = [...this.touches.filter((touch) => at - touch.at < DOUBLE_TAP_MS), { x, y, at }];
    }

    /** When the newest finger came down, or null if it did so by habit: as a second tap, or on what had only just come. */
    readonly meantAt = (): number | null => {
        const newest = this.touches.at(-1);
        if (!newest) return Number.POSITIVE_INFINITY;
        const isSecondTap = this.touches.some(
            (touch) => touch !== newest && Math.hypot(touch.x - newest.x, touch.y - newest.y) < SAME_PLACE,
        );
        return isSecondTap || this.upheavals.haveSurprised(newest.at) ? null : newest.at;
    };
}

export const fingers = new Fingers();
