/**
 * The rows as the list has placed them, counted from the newest end. Row 0 stands for the newest end itself: its upper
 * edge is where the room that the dock covers ends.
 */
export interface PlacedRows {
    count: number;
    idAt(index: number): string;
    /** How far the row's upper edge is from the newest end. */
    edgeAt(index: number): number;
    /** The indices of the rows that wait for an answer, drawn or not. */
    asking: readonly number[];
    /** For a message of the user: "heard" if the agent has it, and otherwise "sent". Null for every other row. */
    ownAt(index: number): 'sent' | 'heard' | null;
    /** The size of the window for which the rows are placed. */
    size: { width: number; height: number };
}

/** Where a row was when it was last seen. Its index is only a guess at where to find it again. */
export interface Mark {
    id: string;
    index: number;
    edge: number;
    lowerEdge: number;
}

export const markAt = ({ idAt, edgeAt }: PlacedRows, index: number): Mark => ({
    id: idAt(index),
    index,
    edge: edgeAt(index),
    lowerEdge: edgeAt(index - 1),
});

/** Searches outwards from where the row was, because it has hardly moved, however long the list is. */
export function findRow({ count, idAt }: PlacedRows, id: string, guess: number): number {
    for (let distance = 0; guess + distance < count || guess - distance >= 0; distance++) {
        for (const index of [guess + distance, guess - distance]) {
            if (index >= 0 && index < count && idAt(index) === id) return index;
        }
    }
    return -1;
}
