import { Listeners } from '@/utils/listeners';
import type { ScrollMetrics } from './scrollSignals';

/** Somebody who has come back up to here is taken to the newest end, and sees new entries come. */
const FOLLOW_WITHIN = 200;
/** Somebody who has moved away no farther than this has not left the newest end. */
const SLACK = 16;
/** How much of the window lies above the line that is read. In half a phone, too, neither header nor dock covers it. */
const ABOVE_EYES = 0.4;
/** A request has all its answers in so much room. */
const ANSWERS_HEIGHT = 150;
/** And what it asks for needs a little more. A row that is lower has yet to get its answers. */
const LEAST_REQUEST_HEIGHT = 190;

interface Size {
    width: number;
    height: number;
}

/** The rows as the list has placed them, from the newest end. Row 0 ends the room that the dock covers. */
export interface PlacedRows {
    count: number;
    idAt(index: number): string;
    /** How far the row's upper edge is from the newest end. */
    edgeAt(index: number): number;
    /** Whether the row waits for an answer, though it may never have been drawn. */
    asksAt(index: number): boolean;
    /** The window that they are placed for. */
    size: Size;
}

export interface ScrollShifter {
    /** Rows are on their way to the screen, and content allows offsets up to `end`, but perhaps for a moment only. */
    drawn(offset: number, end: number): void;
    /** Makes up for rows that moved, in the same frame and without ending a fling. */
    shift(from: number, to: number, end: number): void;
}

/** The scroll view. */
export interface Scroller extends ScrollShifter {
    scrollTo(offset: number, isAnimated: boolean): void;
}

/** A row in sight. Its index is only a guess at where to find it again. */
interface Mark {
    id: string;
    index: number;
    edge: number;
    lowerEdge: number;
}

/** A row that is watched for movements which are not the person's own. */
interface Watched {
    id: string;
    index: number;
    /** Where its lower edge would stand on the screen, had the person not scrolled. Unknown while the row is new. */
    place: number | null;
    height: number;
    onMove: () => void;
}

/** A row that waits for an answer. */
interface Waiting {
    id: string;
    index: number;
    /** How high all rows below it are. Unknown while it is new. */
    below: number | null;
}

/**
 * Knows where the list stands, and keeps the line that a person reads in its place.
 *
 * The list would do that itself by the lower edge of its first row in sight. But that row may lie behind the keyboard,
 * or be the answer that is still growing; so an upper edge is held instead. It is that of the row at the eyes: what comes,
 * goes or grows pushes away only what is farther from them, but no request. Once the person has unfolded something it is
 * that of the lowest readable row: so it opens upwards, and the finger finds the button that folds it again. Whoever folds
 * it by its upper end finds that where it was.
 *
 * Who follows what comes has nothing held, but for a request: pushed on with every line that an agent writes meanwhile, it
 * could not be answered.
 */
export class ScrollTracker {
    /** Another screen lies over the list, and what it reports does not count. */
    isCovered = false;
    private offsetY = 0;
    private viewportHeight = 0;
    private beyondRows = 0;
    private belowHeader = 0;
    /** Lowest first: the next one stands in when a row folds away. */
    private marks: Mark[] = [];
    private newestId: string | null = null;
    private size: Size = { width: 0, height: 0 };
    private gesture: 'none' | 'dragging' | 'returning' = 'none';
    private returnsTo = 0;
    /** The person has opened or closed a group, and not scrolled since. */
    private hasUnfolded = false;
    /** The row by which they closed it. */
    private closedBy: string | null = null;
    /** The person's last movement led towards the newest end. */
    private isComingBack = true;
    /** By how much the list has scrolled by itself. */
    private shifted = 0;
    private readonly watched = new Set<Watched>();
    private readonly waiting = new Set<Waiting>();
    /** It is a request that keeps the list from following, and not the person. */
    isHeldBack = false;
    /** The request that did so last. */
    private heldBy: string | null = null;
    private readonly listeners = new Listeners();
    /** Told whenever the metrics may have changed. */
    readonly subscribe = this.listeners.subscribe;

    constructor(
        private readonly rows: () => PlacedRows,
        private readonly scroller: Scroller,
    ) {}

    metrics(): ScrollMetrics {
        const { count, edgeAt } = this.rows();
        const contentHeight = count > 0 ? edgeAt(count - 1) + this.beyondRows : 0;
        return { offsetY: this.offsetY, contentHeight, viewportHeight: this.viewportHeight };
    }

    /** Tells whenever the row has come, moved by itself or changed its height, until the function that it gives is called. */
    watch(id: string, onMove: () => void): () => void {
        const row: Watched = { id, index: 0, place: null, height: 0, onMove };
        this.watched.add(row);
        return () => void this.watched.delete(row);
    }

    /** The person opens a group, or closes it by this row. */
    unfolds(closedBy: string | null): void {
        this.hasUnfolded = true;
        this.closedBy = closedBy;
    }

    /** While the row is in sight nothing pushes it on, until the function that it gives is called. */
    keepStill(id: string): () => void {
        const row: Waiting = { id, index: 0, below: null };
        this.waiting.add(row);
        return () => void this.waiting.delete(row);
    }

    resized(viewportHeight: number): void {
        this.viewportHeight = viewportHeight;
        this.tellMoved(this.rows());
        this.listeners.tell();
    }

    /** The height of what follows the oldest row, and of what lies over the upper end of the window. */
    setBeyondRows(height: number, belowHeader = 0): void {
        this.beyondRows = height;
        this.belowHeader = belowHeader;
        this.listeners.tell();
    }

    /** The scroll view may tell of its new height before the window does. */
    scrolled(offset: number, viewportHeight = this.viewportHeight): void {
        if (this.isPulledBack(offset, viewportHeight)) return;
        const moved = Math.max(0, offset) - this.offsetY;
        this.offsetY += moved;
        // Whoever takes hold of a list that a request holds back ends that: until then it moves by itself.
        if (this.gesture === 'returning' || this.isHeldBack) {
            this.shifted += moved;
            this.tellMoved(this.rows());
        }
        if (this.gesture === 'returning' && (moved >= 1 || this.offsetY < this.returnsTo + 1)) this.gesture = 'none';
        if (this.offsetY < 1) this.isHeldBack = false;
        // The echo of a shift is no reason to choose other rows.
        if (Math.abs(moved) >= 1) {
            // At the oldest end nobody arrives from beyond: there the content has become shorter.
            if (moved > 0 || this.offsetY < this.end() - 1) this.isComingBack = moved < 0;
            this.hasUnfolded = false;
            this.mark(this.rows());
        }
        this.listeners.tell();
    }

    setDragging(isDragging: boolean): void {
        this.gesture = isDragging ? 'dragging' : 'none';
        if (isDragging) this.isHeldBack = false;
    }

    /** Below another screen a list loses its place, or does not follow its rows. It takes it up again afterwards. */
    setCovered(isCovered: boolean): void {
        if (this.isCovered && !isCovered) this.scroller.scrollTo(this.offsetY, false);
        this.isCovered = isCovered;
    }

    /** What is in sight. The first row that stays will be held, or none while what comes is followed. */
    heldRows(): readonly { id: string }[] {
        if (!this.isFollowing()) return this.heldMarks();
        const request = this.requestInSight(this.rows());
        return request ? [request] : [];
    }

    /** The list has drawn its rows, but may place them otherwise once it has measured them. */
    rowsDrawn(): void {
        this.scroller.drawn(this.offsetY, this.end());
    }

    /** The list has measured and placed its rows; they are not on the screen yet. */
    rowsPlaced = (): void => {
        const rows = this.rows();
        const newestId = rows.count > 1 ? rows.idAt(1) : null;
        const { width, height } = this.size;
        this.size = { ...rows.size };
        const request = this.requestInSight(rows);
        const pushed = this.pushedOn(rows, request);
        if (!this.isFollowing()) {
            if (width === this.size.width && height === this.size.height) this.holdMarks(rows);
            else this.holdEyes(rows, height);
        } else {
            if (request) this.holdBack(rows, request, pushed);
            else if (this.isHeldBack) this.returnTo(this.placeOfNext(rows));
            else if (newestId !== this.newestId && this.offsetY > 0) this.scroller.scrollTo(0, false);
            this.mark(rows);
        }
        this.newestId = newestId;
        this.tellMoved(rows);
        this.listeners.tell();
    };

    /** The person wants to see what comes: no request that waits by now holds it back any more. */
    scrollToNewest = (): void => {
        this.waiting.clear();
        this.isHeldBack = false;
        this.returnTo(0);
    };

    private returnTo(offset: number): void {
        // Only the last stretch is a movement: all rows on the way would be drawn for nobody.
        const stretch = offset + 2 * this.viewportHeight;
        if (this.offsetY > stretch) this.scroller.scrollTo(stretch, false);
        this.gesture = 'returning';
        this.returnsTo = offset;
        this.scroller.scrollTo(offset, true);
    }

    /**
     * How high the first request stands that came below the one that was held, or else the newest end. Told by the order of
     * the rows: what lies between may not have been measured yet.
     */
    private placeOfNext(rows: PlacedRows): number {
        const drawn = new Set([...this.waiting].map(({ index }) => index));
        let index = this.heldBy === null ? 0 : findRow(rows, this.heldBy, 0) - 1;
        while (index > 0 && !drawn.has(index) && !rows.asksAt(index)) index -= 1;
        return index > 0 ? rows.edgeAt(index - 1) - rows.edgeAt(0) : 0;
    }

    private highestRequest(fits: (below: number) => boolean): Waiting | undefined {
        let highest: Waiting | undefined;
        for (const row of this.waiting) {
            if (row.below !== null && fits(row.below) && row.below > (highest?.below ?? -1)) highest = row;
        }
        return highest;
    }

    private isFollowing(): boolean {
        const reach = this.isComingBack ? FOLLOW_WITHIN : SLACK;
        const isAtNewest = this.isHeldBack || this.offsetY <= reach;
        return this.gesture === 'returning' || (this.gesture === 'none' && isAtNewest);
    }

    /** By a window that got higher near the oldest end. The list is about to place its rows for it, and then the line is held. */
    private isPulledBack(offset: number, viewportHeight: number): boolean {
        const isHigher = viewportHeight > this.size.height + 1;
        const end = this.end(viewportHeight);
        return isHigher && this.size.height > 0 && offset < this.offsetY && offset > end - FOLLOW_WITHIN;
    }

    /** How much of the window lies between header and dock. */
    private openHeight({ edgeAt }: PlacedRows): number {
        return this.viewportHeight - this.belowHeader - edgeAt(0);
    }

    /** The highest one whose answers can all be seen. At the newest end they can, however low the window is. */
    private requestInSight(rows: PlacedRows): Waiting | undefined {
        const highest = this.offsetY + Math.max(SLACK, this.openHeight(rows) - ANSWERS_HEIGHT);
        return this.highestRequest((below) => below >= this.offsetY - SLACK && below <= highest);
    }

    /** Learns where the requests stand now. Gives how far this one would be pushed on. */
    private pushedOn(rows: PlacedRows, request: Waiting | undefined): number {
        const before = request?.below ?? 0;
        for (const row of this.waiting) {
            row.index = findRow(rows, row.id, row.index);
            if (row.index >= 1) row.below = rows.edgeAt(row.index - 1) - rows.edgeAt(0);
        }
        return (request?.below ?? 0) - before;
    }

    /** Keeps the request where it stands. Only another one that has come moves it, if both can be seen then. */
    private holdBack(rows: PlacedRows, { id, index }: Waiting, pushed: number): void {
        // What does not fill the screen cannot be scrolled.
        const to = Math.min(this.offsetY + pushed, this.end());
        if (this.gesture === 'returning') this.standAt(to);
        else this.shift(to);
        this.gesture = 'none';
        this.isHeldBack = this.offsetY > 0;
        this.heldBy = id;
        const next = this.highestRequest((below) => below <= this.offsetY - SLACK);
        if (!next) return;
        // All of both: a form that somebody is filling in may not slide away under the finger.
        const { edgeAt } = rows;
        const height = Math.max(LEAST_REQUEST_HEIGHT, edgeAt(next.index) - edgeAt(next.index - 1));
        const isRoomForBoth = edgeAt(index) - edgeAt(next.index) + height <= this.openHeight(rows);
        if (isRoomForBoth) this.returnTo(next.below ?? 0);
    }

    private end(viewportHeight = this.viewportHeight): number {
        return Math.max(0, this.metrics().contentHeight - viewportHeight);
    }

    /**
     * The phone was turned, or the divider of a split screen moved. All lines break anew, and only a part of what was in
     * sight may still have room: that is to be the part that was being read.
     */
    private holdEyes(rows: PlacedRows, heightBefore: number): void {
        const eyes = this.eyes(heightBefore);
        const read = this.readMark(eyes);
        const index = read ? findRow(rows, read.id, read.index) : -1;
        if (!read || index < 1) {
            this.holdMarks(rows);
            return;
        }
        const share = (eyes - read.lowerEdge) / (read.edge - read.lowerEdge || 1);
        const lowerEdge = rows.edgeAt(index - 1);
        const line = lowerEdge + share * (rows.edgeAt(index) - lowerEdge);
        const end = rows.edgeAt(rows.count - 1) + this.beyondRows - rows.size.height;
        // A higher window may bring the newest end near, but nobody has gone there.
        this.isComingBack = false;
        // No shift: near the oldest end a window that got higher has already pulled the offset back.
        this.standAt(Math.max(0, Math.min(line - rows.size.height * (1 - ABOVE_EYES), end)));
        this.mark(rows);
    }

    private eyes(height: number): number {
        return this.offsetY + height * (1 - ABOVE_EYES);
    }

    private readMark(eyes: number): Mark | undefined {
        return this.marks.find(({ edge }) => edge >= eyes) ?? this.marks.at(-1);
    }

    /** The row at the eyes and those above it, and then what is below. */
    private heldMarks(): readonly Mark[] {
        if (this.requestInSight(this.rows())) return this.marks;
        if (this.hasUnfolded) return [...this.marks.filter(({ id }) => id === this.closedBy), ...this.marks];
        const read = this.readMark(this.eyes(this.size.height));
        const at = read ? this.marks.indexOf(read) : 0;
        return [...this.marks.slice(at), ...this.marks.slice(0, at).reverse()];
    }

    private holdMarks(rows: PlacedRows): void {
        for (const { id, index: before, edge } of this.heldMarks()) {
            const index = findRow(rows, id, before);
            if (index < 0) continue;
            const moved = rows.edgeAt(index) - edge;
            this.shift(Math.abs(moved) > 0.1 ? this.offsetY + moved : this.offsetY);
            break;
        }
        this.mark(rows);
    }

    /** Ends any movement of the list's own. */
    private standAt(offset: number): void {
        this.shifted += offset - this.offsetY;
        this.offsetY = offset;
        this.scroller.scrollTo(offset, false);
    }

    private shift(to: number): void {
        const from = this.offsetY;
        this.offsetY = Math.max(0, to);
        this.shifted += this.offsetY - from;
        // Also where nothing has moved: content may have been too short for a moment.
        this.scroller.shift(from, this.offsetY, this.end());
    }

    private tellMoved(rows: PlacedRows): void {
        for (const row of this.watched) {
            row.index = findRow(rows, row.id, row.index);
            if (row.index < 1) continue;
            const lowerEdge = rows.edgeAt(row.index - 1);
            const place = this.viewportHeight - lowerEdge + this.shifted;
            const height = rows.edgeAt(row.index) - lowerEdge;
            // What comes or goes within the row may stand below its buttons, and lift them.
            const hasMoved =
                row.place === null || Math.abs(place - row.place) >= 1 || Math.abs(height - row.height) >= 1;
            Object.assign(row, { place, height });
            if (hasMoved) row.onMove();
        }
    }

    private mark(rows: PlacedRows): void {
        const { count, edgeAt } = rows;
        let index = Math.max(1, Math.min(this.marks[0]?.index ?? 1, count - 1));
        this.marks = [];
        if (count < 2) return;
        const lowest = this.offsetY + edgeAt(0);
        while (index > 1 && edgeAt(index - 1) > lowest) index -= 1;
        while (index < count - 1 && edgeAt(index) <= lowest) index += 1;
        for (; index < count; index++) {
            this.marks.push(markAt(rows, index));
            if (edgeAt(index) > this.offsetY + this.viewportHeight) break;
        }
    }
}

const markAt = ({ idAt, edgeAt }: PlacedRows, index: number): Mark => ({
    id: idAt(index),
    index,
    edge: edgeAt(index),
    lowerEdge: edgeAt(index - 1),
});

function findRow({ count, idAt }: PlacedRows, id: string, guess: number): number {
    if (guess >= 0 && guess < count && idAt(guess) === id) return guess;
    for (let index = 0; index < count; index++) if (idAt(index) === id) return index;
    return -1;
}
