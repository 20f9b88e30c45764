import { findRow, type PlacedRows } from './placedRows';

interface Watched {
    id: string;
    index: number;
    /**
     * Where the row's lower edge would stand on the screen if the reader had not scrolled. Null while the row is new.
     */
    place: number | null;
    height: number;
    onMove: () => void;
}

/** Watches rows for movements that are not the reader's own. */
export class WatchedRows {
    private readonly rows = new Set<Watched>();
    /** By how much the list has scrolled by itself. */
    private shifted = 0;

    /**
     * Calls `onMove` when the row is placed for the first time, and whenever it moves by itself or changes its height.
     * Returns the function that ends this.
     */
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
            // A new height counts too: what has come or gone in the row may stand below its buttons, and have moved
            // them.
            const hasMoved =
                row.place === null || Math.abs(place - row.place) >= 1 || Math.abs(height - row.height) >= 1;
            Object.assign(row, { place, height });
            if (hasMoved) row.onMove();
        }
    }
}
