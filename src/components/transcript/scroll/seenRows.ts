import { findRow, type Mark, markAt, type PlacedRows } from './placedRows';

/**
 * The share of the window that lies above the line that is read. Even in a split screen neither header nor dock covers
 * this line.
 */
const ABOVE_EYES = 0.4;

/**
 * What the reader has pressed since they last scrolled: something in a row, or what unfolds or folds. `held` is the row
 * whose upper edge stays where it is then: the one in which more lines open, or the header by which a group closes. It
 * is null if a group opens.
 */
export type Pressed = 'nothing' | 'row' | { held: string | null };

/**
 * The rows that were in sight when the list last stood still. They tell which line is being read, so that it can be
 * held in place.
 *
 * The list by itself would hold the lower edge of its first row in sight. But that row may lie behind the keyboard, or
 * be an answer that is still growing, so an upper edge is held instead. Usually it is that of the row at the reader's
 * eyes: what comes, goes or grows then moves only what is farther away. After the reader has opened a group, it is that
 * of the lowest readable row: the group opens upwards, and the button that closes it comes to stand under the finger.
 * When the reader closes a group by its upper header, that header stays where it was, and so does a row in which they
 * open more lines.
 */
export class SeenRows {
    /** The rows that can be read, the lowest first. When one folds away, the next one is held instead. */
    marks: readonly Mark[] = [];
    /** Includes the rows that the dock covers. Above a keyboard the dock may even cover the line that is read. */
    private all: readonly Mark[] = [];

    look(rows: PlacedRows, offset: number, height: number): void {
        const { count, edgeAt } = rows;
        let index = Math.max(1, Math.min(this.all[0]?.index ?? 1, count - 1));
        const all: Mark[] = [];
        while (index > 1 && edgeAt(index - 1) > offset) index -= 1;
        while (index < count - 1 && edgeAt(index) <= offset) index += 1;
        for (; index < count; index++) {
            all.push(markAt(rows, index));
            if (edgeAt(index) > offset + height) break;
        }
        this.all = all;
        // If the dock covers all rows, the index is -1, and the highest row is taken.
        const first = all.findIndex(({ edge }) => edge > offset + edgeAt(0));
        this.marks = all.slice(first);
    }

    find(id: string): Mark | undefined {
        return this.marks.find((mark) => mark.id === id);
    }

    /**
     * The rows in the order in which they may be held: the list holds the first one that is still there. `eyes` is how
     * far the line that is read is from the newest end.
     */
    inOrder(eyes: number, pressed: Pressed): readonly Mark[] {
        const { marks } = this;
        if (typeof pressed === 'object') return [...marks.filter(({ id }) => id === pressed.held), ...marks];
        const read = atEyes(marks, eyes);
        const at = read ? marks.indexOf(read) : 0;
        return [...marks.slice(at), ...marks.slice(0, at).reverse()];
    }

    /**
     * Where the line that was at the eyes stands now. After the phone was turned all lines break anew, and only a part of
     * what was in sight may still have room: that is to be the part that was being read.
     */
    lineAtEyes(rows: PlacedRows, eyes: number): number | null {
        const read = atEyes(this.all, eyes);
        const index = read ? findRow(rows, read.id, read.index) : -1;
        if (!read || index < 1) return null;
        const now = markAt(rows, index);
        const share = (eyes - read.lowerEdge) / (read.edge - read.lowerEdge || 1);
        return now.lowerEdge + share * (now.edge - now.lowerEdge);
    }
}

/** How far the line that is read lies above the lower edge of a window. */
export const eyesIn = (height: number): number => height * (1 - ABOVE_EYES);

const atEyes = (marks: readonly Mark[], eyes: number) => marks.find(({ edge }) => edge >= eyes) ?? marks.at(-1);
