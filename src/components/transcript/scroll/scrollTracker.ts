import { Listeners } from '@/utils/listeners';
import { findRow, type Mark, markAt, type PlacedRows } from './placedRows';
import { firstRequest, placeOf, Requests, type Sight } from './requests';
import { type ScrollMetrics, showsScrollButton } from './scrollSignals';
import { eyesIn, type Pressed, SeenRows } from './seenRows';
import { WatchedRows } from './watchedRows';

/** A reader who comes back to within this distance of the newest end follows again: the next entry takes them there. */
const FOLLOW_WITHIN = 200;
/** A reader who has moved no farther than this has not left the newest end. */
const SLACK = 16;
/**
 * On the phone each shift of the rows ends a smooth movement, and it has to begin anew. After this long the list jumps
 * to its goal instead.
 */
const LONGEST_PUSH_MS = 500;

export interface ScrollShifter {
    /**
     * Rows have been drawn but are not on the screen yet. Their content allows offsets up to `end`, though perhaps only
     * for a moment.
     */
    drawn(offset: number, end: number): void;
    /** Scrolls by as much as the rows have moved, in the same frame and without ending a fling. */
    shift(from: number, to: number, end: number): void;
}

/** What the tracker needs of the scroll view. */
export interface Scroller extends ScrollShifter {
    scrollTo(offset: number, isAnimated: boolean): void;
}

/** What the reader wants of the list. */
type Wish =
    | { to: 'follow' }
    | { to: 'read' }
    /** With `hasSent` they also want to see what they have just written. */
    | { to: 'answer'; request: string; hasSent?: boolean };

/**
 * What moves the list: a finger ("by hand"); the list itself, on its way to the offset `to`; or nothing. After a jump
 * by the reader ("jumped") the rows there are yet to be drawn, and their heights are only guessed.
 */
type Movement = 'none' | 'by hand' | 'jumped' | { to: number; pushedSince: number };

/**
 * Knows where the list stands and what its reader wants, and moves it by seven rules. A request is a row that waits for
 * an answer, and its answers are the buttons at its lower end.
 *
 * 1. While the answers of a request are in sight, or the reader is inside a request that is higher than the screen,
 *    only the reader's own hand moves the list. What they unfold there opens below the line that they pressed.
 * 2. Otherwise a reader at the newest end follows new entries, but only as far as the first request that they have not
 *    gone past by hand, whether it is a new row or an old one that begins to ask. Of the requests that were there
 *    before the reader came, only those count that were asked since they last wrote. For a reader who is not at the
 *    newest end, the line that they read stays in place. More lines of a row open below the line that they pressed,
 *    also at the newest end, which the reader leaves by that.
 * 3. Once a request has its answer, the list leads on. If the answers of another request are in sight, nothing moves.
 *    Otherwise it goes to the first request below; if there is none, to one at most a screen above; and else to the
 *    newest end, where the reader follows again. It does not matter who has answered. But a reader who is further up in
 *    the request keeps their line.
 * 4. What the reader sends is shown at the newest end, if the answers of a request in sight stay in sight by this. If
 *    they would not, or if the reader is inside a request that is higher than the screen, the message waits below.
 * 5. A second request waits below until the first one has its answer, however much room there is.
 * 6. By scrolling, with a finger, a key or a screen reader, readers tell what they want: to answer the request in
 *    sight, to follow at the newest end, or else to read.
 * 7. The round button leads to the next answers below, or else to the newest end. It shows while the newest end is far
 *    away or a request waits below, but never while answers are in sight.
 */
export class ScrollTracker {
    /** Another screen covers the list, and what the list reports does not count. */
    isCovered = false;
    private wish: Wish = { to: 'follow' };
    private movement: Movement = 'none';
    private pressed: Pressed = 'nothing';
    /** The reader's last movement led towards the newest end. */
    private isComingBack = true;

    private offsetY = 0;
    private viewportHeight = 0;
    private beyondRows = 0;
    private belowHeader = 0;
    private size = { width: 0, height: 0 };
    private newestId: string | null = null;
    /** What could be seen when the rows were last in place. */
    private sight: Sight = { lowerEdge: 0, edge: 0 };
    private readonly seen = new SeenRows();

    private readonly requests = new Requests();
    private readonly watched = new WatchedRows();
    private readonly listeners = new Listeners();
    /** Listeners are called whenever the metrics may have changed. */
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

    /**
     * Calls `onMove` when the row is placed for the first time, and whenever it moves by itself or changes its height.
     * Returns the function that ends this.
     */
    watch(id: string, onMove: () => void): () => void {
        return this.watched.watch(id, this.seen.marks[0]?.index ?? 0, onMove);
    }

    resized(viewportHeight: number): void {
        this.viewportHeight = viewportHeight || this.viewportHeight;
        this.watched.tellMoved(this.rows(), viewportHeight);
        this.listeners.tell();
    }

    /**
     * `height` is the height of what follows the oldest row, and `belowHeader` of what lies over the upper end of the
     * window.
     */
    setBeyondRows(height: number, belowHeader = 0): void {
        this.beyondRows = height;
        this.belowHeader = belowHeader;
        this.listeners.tell();
    }

    /**
     * A covered list loses its place, or does not move along with its rows. So it is sent to its place again
     * afterwards.
     */
    setCovered(isCovered: boolean): void {
        if (this.isCovered && !isCovered) {
            const { movement, offsetY } = this;
            this.standAt(typeof movement === 'object' ? movement.to : offsetY);
            // The list has not reported the end of this movement, because it was covered.
            if (typeof movement === 'object') {
                this.movement = 'none';
                this.look(this.rows());
            }
        }
        this.isCovered = isCovered;
    }

    // --- What the person does

    setDragging(isDragging: boolean): void {
        if (isDragging) this.movement = 'by hand';
        else if (this.movement === 'by hand') this.movement = 'none';
    }

    /**
     * A finger has come down on the list. This also ends an earlier drag: when the phone takes a finger away, it does
     * not report the end of its drag.
     */
    touched(): void {
        this.setDragging(false);
        this.pressed = 'row';
    }

    /** The reader opens more lines of the row `held`, closes a group by it, or opens a group (null). */
    unfolds(held: string | null): void {
        this.pressed = { held };
    }

    /** The reader has written something that is about to be listed. */
    readonly sent = (): void => {
        const rows = this.rows();
        const around = this.requestAround(rows);
        if (around && heightOf(around) > heightOf(this.sight)) return;
        if (this.wish.to === 'answer') this.wish.hasSent = true;
        else this.leadTo(rows, this.requests.firstAhead(rows));
    };

    /** The reader has pressed the round button. */
    readonly goOn = (): void => {
        const rows = this.rows();
        this.leadTo(rows, this.requestAt('below', rows));
    };

    /** Whether the round button shows. While a request is in sight, the button would cover its answers. */
    showsButton(): boolean {
        const rows = this.rows();
        const isFar = showsScrollButton(this.offsetY) || this.requestAt('below', rows) !== undefined;
        return isFar && !this.requestAt('in sight', rows);
    }

    /** The scroll view passes its height, because it may know a new one before the window reports it. */
    scrolled(offset: number, viewportHeight = this.viewportHeight): void {
        if (this.isPulledBack(offset, viewportHeight)) return;
        const rows = this.rows();
        const { movement, offsetY: before } = this;
        this.offsetY = Math.max(0, offset);
        const moved = this.offsetY - before;
        if (typeof movement === 'object' && moved * (movement.to - before) >= 0) {
            this.watched.shiftedBy(moved);
            this.watched.tellMoved(rows, this.viewportHeight);
            if (Math.abs(movement.to - this.offsetY) < 1) this.movement = 'none';
            this.look(rows);
        } else if (Math.abs(moved) >= 1) {
            // A smaller movement is only the echo of a shift. And one that leads back to the very oldest end is not the
            // reader's: there the content has become shorter.
            if (moved > 0 || this.offsetY < this.end() - 1) this.isComingBack = moved < 0;
            this.pressed = 'nothing';
            if (movement !== 'by hand') this.movement = Math.abs(moved) > this.viewportHeight ? 'jumped' : 'none';
            this.heedReader(rows);
        }
        this.listeners.tell();
    }

    /** Concludes what the reader wants from the place to which they have scrolled. */
    private heedReader(rows: PlacedRows): void {
        this.look(rows);
        if (this.movement === 'jumped') return;
        this.requests.goPast(rows, this.sight);
        const request = this.requestAt('in sight', rows);
        const isAtNewest = this.offsetY <= (this.isComingBack ? FOLLOW_WITHIN : SLACK);
        if (request) this.wish = { to: 'answer', request: request.id };
        else this.wish = { to: isAtNewest && !this.requestAround(rows) ? 'follow' : 'read' };
    }

    // --- What the list does

    /**
     * The rows in sight, of which the first one that is still there keeps its place. None while the reader follows new
     * entries.
     */
    heldRows(): readonly { id: string }[] {
        if (this.wish.to === 'answer') return [{ id: this.wish.request }, ...this.seen.marks];
        return this.wish.to === 'read' || this.movement === 'by hand' ? this.readRows() : [];
    }

    /** The list has drawn its rows, but may place them otherwise once it has measured them. */
    rowsDrawn(): void {
        this.scroller.drawn(this.offsetY, this.end());
    }

    /** The list has measured and placed its rows; they are not on the screen yet. */
    rowsPlaced = (): void => {
        const rows = this.rows();
        const before = this.size;
        // The window may have no height: on a covered screen, or above the keyboard of a phone that is held sideways.
        this.size = { width: rows.size.width || before.width, height: rows.size.height || before.height };
        // The window reports its height only after the rows were placed for it.
        this.viewportHeight = rows.size.height || this.viewportHeight;
        this.requests.update(rows);
        if (this.movement === 'jumped') {
            this.movement = 'none';
            this.heedReader(rows);
        } else {
            if (this.movement !== 'by hand') this.heedRequests(rows);
            if (this.wish.to === 'follow' && this.hasOpenedLines(rows)) this.wish = { to: 'read' };
            this.place(rows, before);
        }
        this.look(rows);
        if (this.movement === 'none' && this.wish.to !== 'answer') {
            const inSight = this.requestAt('in sight', rows);
            if (inSight) this.wish = { to: 'answer', request: inSight.id };
            // When rows go, the reader may come to the newest end by it.
            else if (this.offsetY <= SLACK && !this.requestAround(rows)) this.wish = { to: 'follow' };
        }
        this.newestId = newestOf(rows);
        this.watched.tellMoved(rows, this.viewportHeight);
        this.listeners.tell();
    };

    private place(rows: PlacedRows, { width, height }: PlacedRows['size']): void {
        const { wish, movement } = this;
        const request = wish.to === 'answer' ? requestOf(rows, wish.request) : undefined;
        const isTurned = height > 0 && (width !== this.size.width || height !== this.size.height);
        if (typeof movement === 'object') {
            const before = this.offsetY;
            // Otherwise rows that are measured on the way would push the request past the reader's eyes.
            if (request) this.holdLine(rows, null);
            const isPushed = this.offsetY !== before || Math.abs(this.offsetFor(rows, request) - movement.to) >= 1;
            if (isPushed) this.leadTo(rows, request, Math.min(movement.pushedSince, performance.now()));
        } else if (request && isTurned) this.standAt(this.offsetFor(rows, request));
        else if (request) this.holdAnswers(rows, request);
        else if (wish.to !== 'follow' || movement === 'by hand') this.holdLine(rows, isTurned ? height : null);
        else if (newestOf(rows) !== this.newestId && this.offsetY > 0) this.standAt(0);
    }

    /**
     * Stops a reader who follows at the next request, and leads a reader on once the request that they saw has its
     * answer.
     */
    private heedRequests(rows: PlacedRows): void {
        const { wish } = this;
        if (wish.to === 'answer' && requestOf(rows, wish.request)) return;
        const isStanding = this.movement === 'none';
        const seen = isStanding ? this.seen.marks.filter((mark) => placeOf(mark, this.sight) === 'in sight') : [];
        const other = seen.findLast(({ id }) => requestOf(rows, id));
        if (other && (wish.to !== 'follow' || this.showsBeginning(rows, other))) {
            this.turnTo(other);
        } else if (wish.to === 'follow') {
            const first = this.requests.firstAhead(rows);
            if (!first) return;
            this.turnTo(first);
            if (isStanding) this.shift(this.offsetFor(rows, first));
            this.look(rows);
        } else if (wish.to === 'answer') {
            // A reader who was further up in the request stays at their line.
            this.wish = { to: 'read' };
            if (isStanding && !seen.some(({ id }) => id === wish.request)) return;
            this.look(rows);
            const aScreenAbove = 2 * this.sight.edge - this.sight.lowerEdge;
            const above = firstRequest(rows, ({ lowerEdge }) => lowerEdge <= aScreenAbove);
            this.leadTo(rows, this.requestAt('below', rows) ?? above);
        }
    }

    /**
     * For a row in sight that begins to ask: whether its beginning stays in sight together with its answers if the list
     * does not move.
     */
    private showsBeginning(rows: PlacedRows, { id, lowerEdge }: Mark): boolean {
        return lowerEdge + heightOf(requestOf(rows, id)!) <= this.sight.edge;
    }

    /** Whether the row in which the reader opens more lines has got higher. */
    private hasOpenedLines(rows: PlacedRows): boolean {
        const held = typeof this.pressed === 'object' ? this.pressed.held : null;
        const before = held === null ? undefined : this.seen.find(held);
        const index = before ? findRow(rows, before.id, before.index) : -1;
        return before !== undefined && index > 0 && heightOf(markAt(rows, index)) > heightOf(before);
    }

    /** Sets what the reader wants now. What they pressed before belonged to something else. */
    private turnTo(request: Mark | undefined): void {
        this.wish = request ? { to: 'answer', request: request.id } : { to: 'follow' };
        this.pressed = 'nothing';
    }

    /** Scrolls smoothly to the request's answers, or without a request to the newest end. */
    private leadTo(rows: PlacedRows, request: Mark | undefined, pushedSince = Number.POSITIVE_INFINITY): void {
        const to = this.offsetFor(rows, request);
        this.turnTo(request);
        if (!request) this.requests.goPast(rows, this.sight);
        this.movement = 'none';
        if (Math.abs(to - this.offsetY) < 1) return;
        if (performance.now() - pushedSince >= LONGEST_PUSH_MS) {
            this.standAt(to);
            return;
        }
        // Only the last two screens are scrolled smoothly, because all rows on the way would be drawn for nobody.
        const stretch = to + 2 * this.viewportHeight;
        if (this.offsetY > stretch) this.scroller.scrollTo(stretch, false);
        this.movement = { to, pushedSince };
        this.scroller.scrollTo(to, true);
    }

    /** The offset at which the request ends just above the dock. Without a request, the newest end. */
    private offsetFor(rows: PlacedRows, request: Mark | undefined): number {
        // A list that does not fill the screen cannot be scrolled.
        return request ? Math.min(request.lowerEdge - rows.edgeAt(0), this.end()) : 0;
    }

    /**
     * Keeps the answers where they are above the dock. If the reader has pressed something in a row, the upper edge of
     * the request stays instead, so that what unfolds opens below the finger.
     */
    private holdAnswers(rows: PlacedRows, request: Mark): void {
        if (this.hasOwnWords(rows)) {
            this.wish = { to: 'answer', request: request.id };
            if (placeOf(request, this.sightOf(rows, 0)) === 'in sight') {
                this.standAt(0);
                return;
            }
        }
        const before = this.seen.find(request.id) ?? request;
        const rise = rows.edgeAt(0) + this.offsetY - this.sight.lowerEdge;
        // A form folds away when it is sent. If sending fails, it unfolds again, and has to come back to its old place.
        if (heightOf(request) < heightOf(before)) this.pressed = 'nothing';
        const isWithin = typeof this.pressed === 'object' ? this.pressed.held === request.id : this.pressed === 'row';
        const isPressed = isWithin && rise === 0;
        const moved = isPressed ? request.edge - before.edge : request.lowerEdge - before.lowerEdge - rise;
        const to = Math.min(this.offsetY + moved, this.end());
        const isInSight = placeOf(request, this.sightOf(rows, to)) === 'in sight';
        this.shift(isInSight || isPressed ? to : this.offsetFor(rows, request));
        if (isPressed && !isInSight) this.wish = { to: 'read' };
    }

    private hasOwnWords(rows: PlacedRows): boolean {
        const { wish } = this;
        return wish.to === 'answer' && !!wish.hasSent && newestOf(rows) !== this.newestId && rows.ownAt(1) !== null;
    }

    /**
     * Keeps the line that is read in place. `turnedFrom` is the height of the window before the phone was turned, and
     * null if it was not.
     */
    private holdLine(rows: PlacedRows, turnedFrom: number | null): void {
        const { size } = this;
        const line = turnedFrom === null ? null : this.seen.lineAtEyes(rows, this.offsetY + eyesIn(turnedFrom));
        if (line !== null) {
            const end = rows.edgeAt(rows.count - 1) + this.beyondRows - size.height;
            // A shift would start from a wrong offset: near the oldest end, a window that got higher has already pulled
            // it back.
            this.standAt(Math.max(0, Math.min(line - eyesIn(size.height), end)));
            return;
        }
        for (const before of this.readRows()) {
            const index = findRow(rows, before.id, before.index);
            if (index < 0) continue;
            const row = markAt(rows, index);
            const moved = row.edge - before.edge;
            const to = Math.abs(moved) > 0.1 ? Math.min(this.offsetY + moved, this.end()) : this.offsetY;
            // If a long form has folded away while it was read, what is left of it moves to the line that was read.
            const isGone = heightOf(row) < heightOf(before) - 1 && row.lowerEdge > this.sightOf(rows, to).edge;
            this.shift(isGone ? row.lowerEdge - eyesIn(this.size.height) : to);
            return;
        }
    }

    private readRows(): readonly Mark[] {
        return this.seen.inOrder(this.offsetY + eyesIn(this.size.height), this.pressed);
    }

    // --- Where the list stands

    private look(rows: PlacedRows): void {
        if (rows.count > 0) this.sight = this.sightOf(rows);
        this.seen.look(rows, this.offsetY, this.viewportHeight);
    }

    private requestAt(place: 'in sight' | 'below', rows: PlacedRows): Mark | undefined {
        return firstRequest(rows, (request) => placeOf(request, this.sight) === place);
    }

    /** The request that covers the middle of what is in sight. */
    private requestAround(rows: PlacedRows): Mark | undefined {
        const middle = (this.sight.lowerEdge + this.sight.edge) / 2;
        return firstRequest(rows, ({ lowerEdge, edge }) => lowerEdge < middle && edge > middle);
    }

    private sightOf({ edgeAt }: PlacedRows, offset = this.offsetY): Sight {
        return { lowerEdge: offset + edgeAt(0), edge: offset + this.viewportHeight - this.belowHeader };
    }

    private end(viewportHeight = this.viewportHeight): number {
        return Math.max(0, this.metrics().contentHeight - viewportHeight);
    }

    /**
     * Whether the list has moved only because its window got higher near the oldest end. It is about to place its rows
     * for the new height, and then the line that is read gets its place again.
     */
    private isPulledBack(offset: number, viewportHeight: number): boolean {
        const isHigher = viewportHeight > this.size.height + 1;
        const end = this.end(viewportHeight);
        return isHigher && this.size.height > 0 && offset < this.offsetY && offset > end - FOLLOW_WITHIN;
    }

    private standAt(offset: number): void {
        this.watched.shiftedBy(offset - this.offsetY);
        this.offsetY = offset;
        this.scroller.scrollTo(offset, false);
    }

    private shift(to: number): void {
        const from = this.offsetY;
        this.offsetY = Math.max(0, to);
        this.watched.shiftedBy(this.offsetY - from);
        // Called even if nothing has moved, because the content may have been too short for a moment.
        this.scroller.shift(from, this.offsetY, this.end());
    }
}

const heightOf = ({ lowerEdge, edge }: Sight) => edge - lowerEdge;

const newestOf = ({ count, idAt }: PlacedRows): string | null => (count > 1 ? idAt(1) : null);
const requestOf = (rows: PlacedRows, id: string) => firstRequest(rows, (request) => request.id === id);
