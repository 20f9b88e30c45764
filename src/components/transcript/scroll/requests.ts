import { findRow, type Mark, markAt, type PlacedRows } from './placedRows';

/** All answers of a request fit into this height. */
const ANSWERS_HEIGHT = 150;
/** If the dock covers no more than this of the answers, the first one can still be pressed. */
const COVERED_ANSWERS = 100;
/** Answers that end this close above the dock count as in sight, however low the window is. */
const SLACK = 16;

/** The part of the window that header and dock leave free. Both edges are distances from the newest end. */
export interface Sight {
    lowerEdge: number;
    edge: number;
}

/** Where the answers of a request are. They stand at its lower edge. */
export function placeOf({ lowerEdge }: Mark, sight: Sight): 'below' | 'in sight' | 'above' {
    const height = lowerEdge - sight.lowerEdge;
    if (height < -COVERED_ANSWERS) return 'below';
    return height <= Math.max(SLACK, sight.edge - sight.lowerEdge - ANSWERS_HEIGHT) ? 'in sight' : 'above';
}

/** The oldest request that `fits` accepts. */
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

    /**
     * Whether a request that is new to the list was asked long ago: it has come with the session or an older page, and
     * the user has written to the agent since.
     */
    private isForgotten(rows: PlacedRows, at: number): boolean {
        if (at <= findRow(rows, this.oldest.id, this.oldest.index)) return false;
        for (let index = at - 1; index > 0; index--) if (rows.ownAt(index) === 'heard') return true;
        return false;
    }

    /** The oldest request that the user has not gone past by hand. */
    firstAhead(rows: PlacedRows): Mark | undefined {
        return firstRequest(rows, ({ id }) => this.waiting.get(id) === 'ahead');
    }

    /** The user has gone past all requests above what is in sight. */
    goPast(rows: PlacedRows, sight: Sight): void {
        for (const index of rows.asking) {
            const request = markAt(rows, index);
            if (placeOf(request, sight) === 'above') this.waiting.set(request.id, 'gone past');
        }
    }
}
