import { findRow, type PlacedRows } from './placedRows';

interface Watched {
    id: string;
    index: number;
    /** Where its lower edge would stand on the screen, had the person not scrolled. Unknown while the row is new. */
    place: number | null;
    height: number;
    onMove: () => void;
}

/** Rows that are watched for movements which are not the person's own. */
export class WatchedRows {
    private readonly rows = new Set<Watched>();
    /** By how much the list has scrolled by itself. */
    private shifted = 0;

    /** Tells whenever the row has come, moved by itself or changed its height, until the function that it gives is called. */
    watch(id: string, near: number, onMove: () => void): () => void {
        const row: Watched = { id, index: near, place: null, height: 0, onMove };
        this.rows.add(row);
        return () => void this.rows.delete(row);
    }

    shiftedBy(distance: number): void {
        this.shifted += distance;
    }

    tellMoved(placed: PlacedRows, viewportHeight: number): void {
        for (const row of this.rows) {
            row.index = findRow(placed, row.id, row.index);
            if (row.index < 1) continue;
            const lowerEdge = placed.edgeAt(row.index - 1);
            const place = viewportHeight - lowerEdge + this.shifted;
            const height = placed.edgeAt(row.index) - lowerEdge;
            // What comes or goes within the row may stand below its buttons, and lift them.
            const hasMoved =
                row.place === null || Math.abs(place - row.place) >= 1 || Math.abs(height - row.height) >= 1;
            Object.assign(row, { place, height });
            if (hasMoved) row.onMove();
        }
    }
}
