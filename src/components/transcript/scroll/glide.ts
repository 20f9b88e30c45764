/** A last correction is done at once, and two screens can still be followed with the eyes. */
const durationOf = (distance: number) =>
    matchMedia('(prefers-reduced-motion: reduce)').matches ? 0 : 50 + 8 * Math.sqrt(Math.abs(distance));

/**
 * Leads a scroll view in a browser on by as much, also where its rows shift it meanwhile. That would end a movement of the
 * browser's own, and Chromium then begins no other one to the same place.
 */
export class Glide {
    left = 0;
    private frame = 0;
    private tellEnd: (() => void) | undefined;

    start(view: HTMLElement, distance: number, onEnd?: () => void): void {
        this.stop();
        this.left = distance;
        this.tellEnd = onEnd;
        let last = performance.now();
        const end = last + durationOf(distance);
        const step = () => {
            const now = performance.now();
            const rest = now < end ? (end - now) / (end - last) : 0;
            const before = view.scrollTop;
            // What leads beyond the newest end is kept for rows that come there.
            view.scrollTop += Math.max(-before, this.left) * (1 - rest ** 2);
            this.left -= view.scrollTop - before;
            last = now;
            if (rest > 0) this.frame = requestAnimationFrame(step);
            else this.stop();
        };
        this.frame = requestAnimationFrame(step);
    }

    stop(): void {
        cancelAnimationFrame(this.frame);
        this.left = 0;
        this.tellEnd?.();
        this.tellEnd = undefined;
    }
}
