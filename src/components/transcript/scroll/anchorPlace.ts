/** Beyond all rows, so that the anchor never counts as scrolled past. */
const FAR = 1_000_000;

/**
 * Where the view stands whose movements the phone follows.
 *
 * What is drawn and placed in several passes reaches the phone at once. It applies one after the other, and pulls the
 * offset back to the end whenever the content has become shorter; only then it adds the whole movement. So that counts
 * from the lowest end on the way.
 */
export class AnchorPlace {
    top = FAR;
    private start: { top: number; offset: number } | null = null;

    drawn(offset: number, end: number): void {
        if (!this.start) {
            this.start = { top: this.top, offset };
            queueMicrotask(() => {
                this.start = null;
            });
        }
        this.start.offset = Math.min(this.start.offset, end);
    }

    /** The new place, by which the phone gets from one offset to the other. */
    shift(from: number, to: number, end: number): number {
        this.drawn(from, end);
        const { top, offset } = this.start!;
        this.top = top + Math.min(to, end) - offset;
        return this.top;
    }
}
