/** Beyond all rows, so that the anchor never counts as scrolled past. */
const FAR = 1_000_000;

/**
 * Where the view stands whose movements the phone follows.
 *
 * When the content has become shorter the phone first pulls the offset back to the new end, and only then adds the
 * movement: so that counts from there. What is placed in several passes reaches the phone at once, and counts as one.
 */
export class AnchorPlace {
    top = FAR;
    private start: { top: number; offset: number } | null = null;

    /** The new place, by which the phone gets from one offset to the other. */
    shift(from: number, to: number, end: number): number {
        if (!this.start) {
            this.start = { top: this.top, offset: from };
            queueMicrotask(() => {
                this.start = null;
            });
        }
        this.top = this.start.top + to - Math.min(this.start.offset, end);
        return this.top;
    }
}
