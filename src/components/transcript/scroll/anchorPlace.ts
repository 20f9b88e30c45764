/** Beyond all rows, so that the anchor never counts as scrolled past. */
const FAR = 1_000_000;

/**
 * Where the anchor stands: the view whose movements the phone follows by scrolling.
 *
 * When rows are drawn and placed in several steps, the phone gets all steps at once, and applies them one after the
 * other. Whenever the content has become shorter, it pulls the scroll offset back to the new end. Only after the last
 * step it adds the anchor's whole movement. So this movement has to be counted from the lowest end that the content had
 * on the way.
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

    /** Returns the anchor's new place, which takes the phone from one offset to the other. */
    shift(from: number, to: number, end: number): number {
        this.drawn(from, end);
        const { top, offset } = this.start!;
        this.top = top + Math.min(to, end) - offset;
        return this.top;
    }
}
