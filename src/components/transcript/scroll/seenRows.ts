import { findRow, type Mark, markAt, type PlacedRows } from './placedRows';

/** How much of the window lies above the line that is read. In half a phone, too, neither header nor dock covers it. */
const ABOVE_EYES = 0.4;

/** What the person has pressed since they last scrolled: something in a row, or a group, which may close by that row. */
export type Pressed = 'nothing' | 'row' | { closedBy: string | null };

/**
 * The rows that were in sight when the list last stood still, and by them the line that is read.
 *
 * The list would hold that by the lower edge of its first row in sight. But that row may lie behind the keyboard, or be the
 * answer that is still growing; so an upper edge is held instead. It is that of the row at the eyes: what comes, goes or
 * grows pushes away only what is farther from them. Once the person has opened a group it is that of the lowest readable
 * row: so it opens upwards, and the finger finds the button that folds it again. Whoever folds it by its upper end finds
 * that where it was.
 */
export class SeenRows {
    /** Lowest first: the next one stands in when a row folds away. */
    marks: readonly Mark[] = [];
    /** With those that the dock covers. Above a keyboard it may lie over the eyes. */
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
        // Where the dock covers all of them, the highest stands for them.
        const first = all.findIndex(({ edge }) => edge > offset + edgeAt(0));
        this.marks = all.slice(first);
    }

    find(id: string): Mark | undefined {
        return this.marks.find((mark) => mark.id === id);
    }

    /** The first one that stays will be held. `eyes` is how far they are from the newest end. */
    inOrder(eyes: number, pressed: Pressed): readonly Mark[] {
        const { marks } = this;
        if (typeof pressed === 'object') return [...marks.filter(({ id }) => id === pressed.closedBy), ...marks];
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

/** How far the eyes are above the lower edge of a window. */
export const eyesIn = (height: number): number => height * (1 - ABOVE_EYES);

const atEyes = (marks: readonly Mark[], eyes: number) => marks.find(({ edge }) => edge >= eyes) ?? marks.at(-1);
