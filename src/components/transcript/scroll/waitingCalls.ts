/**
 * Calls that send the scroll view to a place. While it is being drawn the list has let go of it, and would drop them; and a
 * shift that the phone mounts after a call ends its movement. So they wait until all that was placed is on the screen.
 */
export class WaitingCalls {
    private readonly calls: { offset: number; isAnimated: boolean; before: number }[] = [];
    /** How far the list has moved to make up for its rows. */
    private shifted = 0;
    private latest = 0;

    constructor(
        private readonly scrollTo: (offset: number, isAnimated: boolean) => void,
        private readonly whenMounted: (call: () => void) => void,
    ) {}

    areThere = (): boolean => this.calls.length > 0;

    add(offset: number, isAnimated: boolean): void {
        this.calls.push({ offset, isAnimated, before: this.shifted });
        this.wait();
    }

    /** Rows that are measured meanwhile move the place. */
    shift(distance: number): void {
        this.shifted += distance;
        if (this.areThere()) this.wait();
    }

    private wait(): void {
        this.latest += 1;
        const { latest } = this;
        this.whenMounted(() => {
            if (latest !== this.latest) return;
            // In their order: the last one counts.
            for (const { offset, isAnimated, before } of this.calls.splice(0)) {
                this.scrollTo(offset + this.shifted - before, isAnimated);
            }
        });
    }
}
