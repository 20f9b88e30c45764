import { type PlacedRows, type Scroller, ScrollTracker } from '../scroll/scrollTracker';
import { AHEAD, chooseSpan, covers, GUESSED_HEIGHT, placeRows, roomBeside, type Span, spanAround } from './rowPlaces';

/** Rows may be as low as nothing. So often in a row they are added before the screen is shown as it is. */
const MOST_PASSES = 8;

/** What the list draws: some of its items, and blank room for all others. */
export interface Drawing<Item = { id: string }> extends Span {
    items: readonly Item[];
    newer: number;
    older: number;
}

/** The wish for another drawing. Rows that are missing on the screen are urgent; those beyond it are not. */
export interface Demand {
    reach: number;
    isUrgent: boolean;
}

/** Knows how high the rows of a list are and which of them are drawn, and says when others are needed. */
export class RowLayout {
    readonly tracker: ScrollTracker;

    private readonly heights = new Map<string, number>();
    private drawing: Drawing = { items: [], first: 0, last: -1, newer: 0, older: 0 };
    private rows: PlacedRows = this.place([]);
    private hasNewHeights = false;
    /** Not yet answered by a drawing. */
    private demanded: Demand | null = null;
    private passes = 0;

    /** The screen's height stands in for the list's own until that is known. */
    constructor(
        scroller: Scroller,
        private readonly screenHeight: number,
    ) {
        this.tracker = new ScrollTracker(() => this.rows, scroller);
    }

    heightOf(id: string): number {
        return this.heights.get(id) ?? GUESSED_HEIGHT;
    }

    /** Changes nothing: a drawing may be given up before it is done. */
    plan<Item extends { id: string }>(items: readonly Item[], { reach }: Demand): Drawing<Item> {
        const rows = this.place(items);
        const drawnIds = new Set(idsOf(this.rows, this.drawing));
        const sight = { ...this.sight(), offsetY: this.tracker.offsetAmong(rows) };
        const span = chooseSpan(rows, sight, reach, drawnIds);
        return { items, ...span, ...roomBeside(rows, span) };
    }

    /** Its rows have told their heights, and are not on the screen yet. */
    drawn(drawing: Drawing): void {
        this.drawing = drawing;
        this.demanded = null;
        this.settle();
    }

    measured(id: string, height: number): void {
        this.hasNewHeights ||= height !== this.heightOf(id);
        this.heights.set(id, height);
    }

    /** Rows have been measured while the list itself was not drawn. */
    remeasured(): void {
        if (this.hasNewHeights) this.settle();
    }

    idsInSight(): string[] {
        return this.rows.count > 0 ? idsOf(this.rows, spanAround(this.rows, this.sight(), 0)) : [];
    }

    /** What the drawing lacks where the list now stands. Each need is told once. */
    nextDemand(): Demand | null {
        const { rows, drawing, demanded } = this;
        if (rows.count === 0 || demanded?.isUrgent) return null;
        // A row may have grown between the plan that dropped it and the drawing.
        const isMisplaced = Math.abs(roomBeside(rows, drawing).newer - drawing.newer) > 0.1;
        const isLacking = isMisplaced || !covers(drawing, spanAround(rows, this.sight(), 0));
        this.passes = isLacking ? this.passes + 1 : 0;
        if (isLacking && this.passes <= MOST_PASSES) {
            // Where one pass did not do, the rows are lower than they were guessed to be.
            this.demanded = { reach: this.passes > 1 ? AHEAD : 0, isUrgent: true };
        } else if (!demanded && (isLacking || !covers(drawing, spanAround(rows, this.sight(), AHEAD)))) {
            this.demanded = { reach: AHEAD, isUrgent: false };
            this.passes = 0;
        }
        return this.demanded === demanded ? null : this.demanded;
    }

    private settle(): void {
        this.hasNewHeights = false;
        this.rows = this.place(this.drawing.items);
        this.tracker.rowsPlaced();
    }

    private place(items: Drawing['items']): PlacedRows {
        return placeRows(items, (id) => this.heightOf(id));
    }

    private sight() {
        const { offsetY, viewportHeight } = this.tracker.metrics();
        return { offsetY, viewportHeight: viewportHeight || this.screenHeight };
    }
}

function idsOf({ idAt }: PlacedRows, { first, last }: Span): string[] {
    return Array.from({ length: last - first + 1 }, (_, at) => idAt(first + at));
}
