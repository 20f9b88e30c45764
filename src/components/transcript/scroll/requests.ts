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
function placeOf({ lowerEdge }: Mark, sight: Sight): 'below' | 'in sight' | 'above' {
    const height = lowerEdge - sight.lowerEdge;
    if (height < -COVERED_ANSWERS) return 'below';
    return height <= Math.max(SLACK, sight.edge - sight.lowerEdge - ANSWERS_HEIGHT) ? 'in sight' : 'above';
}

export const areAnswersInSight = (request: Mark, sight: Sight): boolean => placeOf(request, sight) === 'in sight';

/** The rows that wait for an answer. */
export class Requests {
    private waiting = new Map<string, 'ahead' | 'gone past'>();
    private oldest = { id: '', index: -1 };

    /** Learns which ones there are. */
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

    /** Where it stands now, or nothing once it has its answer. */
    find(rows: PlacedRows, id: string): Mark | undefined {
        return this.waiting.has(id) ? this.oldestOf(rows, (request) => request.id === id) : undefined;
    }

    /** The first one that the person has not gone past. */
    firstAhead(rows: PlacedRows): Mark | undefined {
        return this.oldestOf(rows, ({ id }) => this.waiting.get(id) === 'ahead');
    }

    firstInSight(rows: PlacedRows, sight: Sight): Mark | undefined {
        return this.oldestOf(rows, (request) => areAnswersInSight(request, sight));
    }

    firstBelow(rows: PlacedRows, sight: Sight): Mark | undefined {
        return this.oldestOf(rows, (request) => placeOf(request, sight) === 'below');
    }

    /** At most a screen above: farther up there may be one that its agent has forgotten. */
    lastAbove(rows: PlacedRows, sight: Sight): Mark | undefined {
        const requests = rows.asking.map((index) => markAt(rows, index));
        const last = requests.find((request) => placeOf(request, sight) !== 'below');
        return last && last.lowerEdge <= 2 * sight.edge - sight.lowerEdge ? last : undefined;
    }

    /** The one that the person is in the middle of. */
    around(rows: PlacedRows, sight: Sight): Mark | undefined {
        const middle = (sight.lowerEdge + sight.edge) / 2;
        return this.oldestOf(rows, ({ lowerEdge, edge }) => lowerEdge < middle && edge > middle);
    }

    /** The person has left behind what is above. */
    goPast(rows: PlacedRows, sight: Sight): void {
        for (const index of rows.asking) {
            const request = markAt(rows, index);
            if (placeOf(request, sight) === 'above') this.waiting.set(request.id, 'gone past');
        }
    }

    private oldestOf(rows: PlacedRows, fits: (request: Mark) => boolean): Mark | undefined {
        for (let at = rows.asking.length - 1; at >= 0; at--) {
            const request = markAt(rows, rows.asking[at]!);
            if (fits(request)) return request;
        }
        return undefined;
    }
}
