/**
 * Calls that send the scroll view to a place. They wait until all placed rows are on the screen: while the list
 * renders, it has no hold of its scroll view and would drop them, and on the phone a shift that is mounted after a call
 * ends the call's movement.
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

    /** Rows that are measured while calls wait move the places to which the calls lead. */
    shift(distance: number): void {
        this.shifted += distance;
        if (this.areThere()) this.wait();
    }

    private wait(): void {
        this.latest += 1;
        const { latest } = this;
        this.whenMounted(() => {
            if (latest !== this.latest) return;
            // All are made in their order, so that the last one counts.
            for (const { offset, isAnimated, before } of this.calls.splice(0)) {
                this.scrollTo(offset + this.shifted - before, isAnimated);
            }
        });
    }
}
