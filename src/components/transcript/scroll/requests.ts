import { findRow, type Mark, markAt, type PlacedRows } from './placedRows';

/** A request has all its answers in so much room. */
const ANSWERS_HEIGHT = 150;
/** The dock may cover so much of them, and the first one can still be pressed. */
const COVERED_ANSWERS = 100;
/** At the newest end they can be seen, however low the window is. */
const SLACK = 16;

/** What header and dock leave of the window, by the distance of its edges from the newest end. */
export interface Sight {
    lowerEdge: number;
    edge: number;
}

/** Where the answers stand, which are the request's end. */
export function placeOf({ lowerEdge }: Mark, sight: Sight): 'below' | 'in sight' | 'above' {
    const height = lowerEdge - sight.lowerEdge;
    if (height < -COVERED_ANSWERS) return 'below';
    return height <= Math.max(SLACK, sight.edge - sight.lowerEdge - ANSWERS_HEIGHT) ? 'in sight' : 'above';
}

/** The oldest one for which it is true. */
export function firstRequest(rows: PlacedRows, fits: (request: Mark) => boolean): Mark | undefined {
    const index = rows.asking.findLast((at) => fits(markAt(rows, at)));
    return index === undefined ? undefined : markAt(rows, index);
}

/** Remembers of each row that waits for an answer whether the person has gone past it. */
export class Requests {
    private waiting = new Map<string, 'ahead' | 'gone past'>();
    private oldest = { id: '', index: -1 };

    update(rows: PlacedRows): void {
        const before = this.waiting;
        this.waiting = new Map();
        for (const index of rows.asking) {
            const id = rows.idAt(index);
            this.waiting.set(id, before.get(id) ?? (this.isForgotten(rows, index) ? 'gone past' : 'ahead'));
        }
        if (rows.count > 0) this.oldest = { id: rows.idAt(rows.count - 1), index: rows.count - 1 };
    }

    /** It has come from before, with the session or an older page, and the person has written since. */
    private isForgotten(rows: PlacedRows, at: number): boolean {
        if (at <= findRow(rows, this.oldest.id, this.oldest.index)) return false;
        for (let index = at - 1; index > 0; index--) if (rows.ownAt(index) === 'heard') return true;
        return false;
    }

    /** The first one that the person has not gone past by hand. */
    firstAhead(rows: PlacedRows): Mark | undefined {
        return firstRequest(rows, ({ id }) => this.waiting.get(id) === 'ahead');
    }

    /** They have left behind what is above. */
    goPast(rows: PlacedRows, sight: Sight): void {
        for (const index of rows.asking) {
            const request = markAt(rows, index);
            if (placeOf(request, sight) === 'above') this.waiting.set(request.id, 'gone past');
        }
    }
}
