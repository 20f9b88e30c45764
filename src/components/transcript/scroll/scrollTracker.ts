import { Listeners } from '@/utils/listeners';
import { findRow, type Mark, markAt, type PlacedRows } from './placedRows';
import { firstRequest, placeOf, Requests, type Sight } from './requests';
import { type ScrollMetrics, showsScrollButton } from './scrollSignals';
import { eyesIn, type Pressed, SeenRows } from './seenRows';
import { WatchedRows } from './watchedRows';

/** Somebody who has come back up to here is taken to the newest end, and sees new entries come. */
const FOLLOW_WITHIN = 200;
/** Somebody who has moved away no farther than this has not left the newest end. */
const SLACK = 16;
/** The phone ends a movement with each shift. One that rows have pushed on for so long ends at its place. */
const LONGEST_PUSH_MS = 500;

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

/** What the person wants of the list. */
type Wish =
    | { to: 'follow' }
    | { to: 'read' }
    /** `hasSent`: and to see what they have just written. */
    | { to: 'answer'; request: string; hasSent?: boolean };

/**
 * Who moves the list: a finger; somebody who has jumped to rows that are yet to be drawn, and have guessed heights; or the
 * list itself, on its way to an offset.
 */
type Movement = 'none' | 'by hand' | 'jumped' | { to: number; pushedSince: number };

/**
 * Knows where the list stands and what its reader wants, and moves it by seven rules:
 *
 * 1. While the answers of a request are in sight, or somebody is inside a request that is higher than the screen, nothing
 *    but their own hand moves the list. What they unfold there opens below the line that they pressed.
 * 2. Else it follows what comes, but no farther than the first request that they have not gone past by hand, however that
 *    came. Of what was there before them only counts what was asked since they last wrote. Where somebody reads, it stays.
 * 3. An answer leads to the next request. If another one's answers are in sight, nothing moves. Else to the first one below;
 *    else to one at most a screen above; else to the newest end, and the list follows again. It is the same whoever has
 *    answered, but somebody who reads further up in the request keeps their line.
 * 4. What somebody sends stands in sight at the newest end, as far as a request that they see keeps its answers in sight.
 *    Else, and inside a request that is higher than the screen, it waits below.
 * 5. A second request waits below until the first one has its answer, however much room there is.
 * 6. Whoever scrolls says by it what they want, with a finger, a key or a screen reader: to answer the request in sight, to
 *    follow at the newest end, or else to read.
 * 7. The round button leads to the next answers below, or else to the newest end. It is there while one is far from that, or
 *    somebody waits below, and no answers are in sight.
 */
export class ScrollTracker {
    /** Another screen lies over the list, and what it reports does not count. */
    isCovered = false;
    private wish: Wish = { to: 'follow' };
    private movement: Movement = 'none';
    private pressed: Pressed = 'nothing';
    /** The person's last movement led towards the newest end. */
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
        return this.watched.watch(id, this.seen.marks[0]?.index ?? 0, onMove);
    }

    resized(viewportHeight: number): void {
        this.viewportHeight = viewportHeight || this.viewportHeight;
        this.watched.tellMoved(this.rows(), viewportHeight);
        this.listeners.tell();
    }

    /** The height of what follows the oldest row, and of what lies over the upper end of the window. */
    setBeyondRows(height: number, belowHeader = 0): void {
        this.beyondRows = height;
        this.belowHeader = belowHeader;
        this.listeners.tell();
    }

    /** Below another screen a list loses its place, or does not follow its rows. It takes it up again afterwards. */
    setCovered(isCovered: boolean): void {
        if (this.isCovered && !isCovered) {
            const { movement, offsetY } = this;
            this.standAt(typeof movement === 'object' ? movement.to : offsetY);
            // Nobody has told of its end.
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

    /** A finger has come down on the list. Nobody tells of the end of a drag whose finger the phone has taken away. */
    touched(): void {
        this.setDragging(false);
        this.pressed = 'row';
    }

    /** The person opens a group, or closes it by this row. */
    unfolds(closedBy: string | null): void {
        this.pressed = { closedBy };
    }

    /** The person has written something, which is about to be listed. */
    readonly sent = (): void => {
        const rows = this.rows();
        const around = this.requestAround(rows);
        if (around && heightOf(around) > heightOf(this.sight)) return;
        if (this.wish.to === 'answer') this.wish.hasSent = true;
        else this.leadTo(rows, this.requests.firstAhead(rows));
    };

    /** The round button. */
    readonly goOn = (): void => {
        const rows = this.rows();
        this.leadTo(rows, this.requestAt('below', rows));
    };

    /** Over a request that waits it would lie on the answers. */
    showsButton(): boolean {
        const rows = this.rows();
        const isFar = showsScrollButton(this.offsetY) || this.requestAt('below', rows) !== undefined;
        return isFar && !this.requestAt('in sight', rows);
    }

    /** The scroll view may tell of its new height before the window does. */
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
            // Less is the echo of a shift. At the oldest end nobody arrives from beyond: there the content has become shorter.
            if (moved > 0 || this.offsetY < this.end() - 1) this.isComingBack = moved < 0;
            this.pressed = 'nothing';
            if (movement !== 'by hand') this.movement = Math.abs(moved) > this.viewportHeight ? 'jumped' : 'none';
            this.heedReader(rows);
        }
        this.listeners.tell();
    }

    /** Where they have gone tells what they want. */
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

    /** What is in sight. The first row that stays will be held, or none while what comes is followed. */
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
        // Below another screen the window has no height, nor above the keyboard of a phone that lies on its side.
        this.size = { width: rows.size.width || before.width, height: rows.size.height || before.height };
        // It tells its height only after the rows were placed for it.
        this.viewportHeight = rows.size.height || this.viewportHeight;
        this.requests.update(rows);
        if (this.movement === 'jumped') {
            this.movement = 'none';
            this.heedReader(rows);
        } else {
            if (this.movement !== 'by hand') this.heedRequests(rows);
            this.place(rows, before);
        }
        this.look(rows);
        if (this.movement === 'none' && this.wish.to !== 'answer') {
            const inSight = this.requestAt('in sight', rows);
            if (inSight) this.wish = { to: 'answer', request: inSight.id };
            // Rows that go can take a reader there.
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
            // Rows that are measured on the way would push the request past the eyes.
            if (request) this.holdLine(rows, null);
            const isPushed = this.offsetY !== before || Math.abs(this.offsetFor(rows, request) - movement.to) >= 1;
            if (isPushed) this.leadTo(rows, request, Math.min(movement.pushedSince, performance.now()));
        } else if (request && isTurned) this.standAt(this.offsetFor(rows, request));
        else if (request) this.holdAnswers(rows, request);
        else if (wish.to !== 'follow' || movement === 'by hand') this.holdLine(rows, isTurned ? height : null);
        else if (newestOf(rows) !== this.newestId && this.offsetY > 0) this.standAt(0);
    }

    /** Whoever follows is held up by a request, and whoever sees one is led on once it has its answer. */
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
            // Somebody who has only read in it stays at their line.
            this.wish = { to: 'read' };
            if (isStanding && !seen.some(({ id }) => id === wish.request)) return;
            this.look(rows);
            const aScreenAbove = 2 * this.sight.edge - this.sight.lowerEdge;
            const above = firstRequest(rows, ({ lowerEdge }) => lowerEdge <= aScreenAbove);
            this.leadTo(rows, this.requestAt('below', rows) ?? above);
        }
    }

    /** A row that has stood there begins to ask: whether that can be read above its answers without a movement. */
    private showsBeginning(rows: PlacedRows, { id, lowerEdge }: Mark): boolean {
        return lowerEdge + heightOf(requestOf(rows, id)!) <= this.sight.edge;
    }

    /** What they pressed before was for another one. */
    private turnTo(request: Mark | undefined): void {
        this.wish = request ? { to: 'answer', request: request.id } : { to: 'follow' };
        this.pressed = 'nothing';
    }

    /** Takes the person there before their eyes: to the request's answers, or to the newest end. */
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
        // Only the last stretch is a movement: all rows on the way would be drawn for nobody.
        const stretch = to + 2 * this.viewportHeight;
        if (this.offsetY > stretch) this.scroller.scrollTo(stretch, false);
        this.movement = { to, pushedSince };
        this.scroller.scrollTo(to, true);
    }

    /** There the request ends just above the dock. */
    private offsetFor(rows: PlacedRows, request: Mark | undefined): number {
        // What does not fill the screen cannot be scrolled.
        return request ? Math.min(request.lowerEdge - rows.edgeAt(0), this.end()) : 0;
    }

    /** The answers stay where they are above the dock. Where something was pressed, what comes opens below the finger. */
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
        // A form that was sent folds away, and should that fail, it comes back to its place.
        if (heightOf(request) < heightOf(before)) this.pressed = 'nothing';
        const isPressed = this.pressed === 'row' && rise === 0;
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

    /** `turnedFrom` is the height that the window had before the phone was turned. */
    private holdLine(rows: PlacedRows, turnedFrom: number | null): void {
        const { size } = this;
        const line = turnedFrom === null ? null : this.seen.lineAtEyes(rows, this.offsetY + eyesIn(turnedFrom));
        if (line !== null) {
            const end = rows.edgeAt(rows.count - 1) + this.beyondRows - size.height;
            // No shift: near the oldest end a window that got higher has already pulled the offset back.
            this.standAt(Math.max(0, Math.min(line - eyesIn(size.height), end)));
            return;
        }
        for (const before of this.readRows()) {
            const index = findRow(rows, before.id, before.index);
            if (index < 0) continue;
            const row = markAt(rows, index);
            const moved = row.edge - before.edge;
            const to = Math.abs(moved) > 0.1 ? this.offsetY + moved : this.offsetY;
            // What is left of a long form that has folded away stands where that was read.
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

    /** The one that the person is in the middle of. */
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

    /** By a window that got higher near the oldest end. The list is about to place its rows for it, and then the line is held. */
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
        // Also where nothing has moved: content may have been too short for a moment.
        this.scroller.shift(from, this.offsetY, this.end());
    }
}

const heightOf = ({ lowerEdge, edge }: Sight) => edge - lowerEdge;

const newestOf = ({ count, idAt }: PlacedRows): string | null => (count > 1 ? idAt(1) : null);
const requestOf = (rows: PlacedRows, id: string) => firstRequest(rows, (request) => request.id === id);
