/** A small correction takes hardly any time, and the eyes can still follow a movement over two screens. */
const durationOf = (distance: number) =>
    matchMedia('(prefers-reduced-motion: reduce)').matches ? 0 : 50 + 8 * Math.sqrt(Math.abs(distance));

/**
 * Scrolls a browser's view smoothly by a distance, even if rows shift the view meanwhile. Such a shift would end the
 * browser's own smooth scrolling, and Chromium then starts no other one to the same place.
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
            // The part of the distance that leads beyond the newest end is kept for rows that come there.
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
