/*
 * Plays a transcript list in plain numbers, without a screen, and checks where the scroll tracker
 * and its helpers leave it. Offsets count upwards from the newest end, which is 0. Tests alter one
 * array of rows in place; the tracker reads it through a callback and answers with shifts of the
 * anchor or with calls to scroll, and a pretended phone turns these into the offset that is
 * checked. Rows are altered through change(), because its order of drawing, placing, mounting and
 * reporting the scroll is what the tracker is tested against.
 */
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { AnchorPlace } from './anchorPlace';
import { isNearOldestEnd, liesUnderHeader, showsDock, showsScrollButton } from './scrollSignals';
import { ScrollTracker } from './scrollTracker';
import { WaitingCalls } from './waitingCalls';

/**
 * Index 0 is the dock, and the rows after it run from newest to oldest. A splice at index 1
 * therefore adds a message at the newest end, and a push adds an older one.
 */
type Rows = [id: string, height: number][];

/**
 * Scrolls as the phone does once it has rows and anchor. With each step it goes back to the end of content that has
 * become shorter. Only after the last step it moves by as much as the anchor has moved.
 */
function createPhone(view: { offset: number }, end: () => number) {
    const anchor = new AnchorPlace();
    // The top of the anchor as the phone last followed it. mount() moves by the difference and
    // then catches up, so several shifts between two mounts are applied once, as one sum.
    let followed = anchor.top;
    return {
        drawn: (offset: number, newEnd: number) => anchor.drawn(offset, newEnd),
        shift: (from: number, to: number, newEnd: number) => void anchor.shift(from, to, newEnd),
        step() {
            // Content of 3100 in a window of 800 ends at offset 2300. If 800 of it goes, the
            // offset drops to 1500 here, before the tracker has been told anything.
            view.offset = Math.min(view.offset, end());
        },
        mount() {
            view.offset += anchor.top - followed;
            followed = anchor.top;
        },
    };
}

/** A list 800 high, with 100 of room for the dock and thirty rows of 100, "r1" being the newest. */
function play(offset: number, prepare = (_: { asking: Set<string>; own: Set<string> }): unknown => null) {
    const rows: Rows = [['dock', 100], ...Array.from({ length: 30 }, (_, at): Rows[0] => [`r${at + 1}`, 100])];
    // The upper edge of a row, measured from the bottom of the content: 100 for the dock, 200 for
    // r1, 600 for r5. It is summed anew with each call, since the tests change the rows in place.
    const edgeAt = (index: number) => rows.slice(0, index + 1).reduce((sum, [, height]) => sum + height, 0);
    const view = { offset };
    // size is declared further down, which works because this function first runs in step().
    // Content lower than the window gives 0 and not a negative end.
    const phone = createPhone(view, () => Math.max(0, edgeAt(rows.length - 1) - size.height));
    const size = { width: 400, height: 800 };
    // Stays null until the list is sent somewhere, so a test can also check that nobody was moved
    // by a call.
    let bound: number | null = null;
    // Keeps the goal of an unanimated call until change() has mounted the rows. The mount adds the
    // shift of the anchor to the offset, and without this value the jump would end up beside its
    // goal.
    let jump: number | null = null;
    /** Rows that wait for an answer, and those that the person has written. */
    const asking = new Set<string>();
    const own = new Set<string>();
    // Runs before the first placement, so what it marks as asking or written counts as having been
    // there from the beginning.
    prepare({ asking, own });
    const idAt = (index: number) => rows[index]![0];
    // A function and not a value, so that the tracker finds the present count, requests and window
    // whenever it asks. The requests come as ascending indices, the newest first.
    const placed = () => ({
        count: rows.length,
        idAt,
        edgeAt,
        asking: rows.flatMap(([id], index) => (asking.has(id) ? index : [])),
        ownAt: (index: number) => (own.has(idAt(index)) ? ('heard' as const) : null),
        size,
    });
    const tracker = new ScrollTracker(placed, {
        drawn: phone.drawn,
        shift: phone.shift,
        // An animated call leaves the offset alone and merely notes its goal. The test then
        // decides with arrive() or scroll() how far the movement gets.
        scrollTo: (to, isAnimated) => {
            if (!isAnimated) {
                view.offset = to;
                jump = to;
            }
            bound = to;
        },
    });
    tracker.resized(800);
    tracker.rowsPlaced();
    // The list begins at the newest end. A starting offset is reported as a scroll, and the rows
    // are then placed again around it.
    if (offset > 0) tracker.scrolled(offset);
    tracker.rowsPlaced();
    return {
        tracker,
        view,
        size,
        asking,
        own,
        /** Where the list was last sent. */
        boundFor: () => bound,
        /** Lets the list get there. */
        arrive() {
            view.offset = bound ?? view.offset;
            tracker.scrolled(view.offset);
        },
        /** How far above the bottom of the screen the row begins. */
        placeOf: (id: string) => edgeAt(rows.findIndex(([other]) => other === id)) - view.offset,
        scroll(to: number) {
            // A jump of more than one window of 800 lands among rows that were out of sight, hence
            // the extra placement below.
            const isFar = Math.abs(to - view.offset) > 800;
            view.offset = to;
            tracker.scrolled(to);
            // The rows there are yet to be drawn.
            if (isFar) tracker.rowsPlaced();
        },
        /**
         * Makes several changes at a stretch. The list draws after each and places its rows after the last, and the
         * phone gets all of it at once.
         */
        async change(...happenings: ((rows: Rows) => unknown)[]) {
            // A jump left from an earlier change would otherwise set the offset once more after
            // this mount.
            jump = null;
            for (const happen of happenings) {
                happen(rows);
                // The pull back comes before rowsDrawn(), and scrolled() follows at the very end.
                // In between, the tracker works with an offset that may no longer be that of the
                // list.
                phone.step();
                tracker.rowsDrawn();
            }
            tracker.rowsPlaced();
            phone.mount();
            // A call that scrolls is carried out after the rows that were placed with it.
            view.offset = jump ?? view.offset;
            // Lets work that waits in a microtask run before the new offset is reported.
            await Promise.resolve();
            tracker.scrolled(view.offset);
        },
    };
}

/**
 * The id comes from the present length, so the first message is new31 and the next new32. The
 * splice returns an empty array, which is truthy; askAnew relies on that.
 */
const arrive = (rows: Rows) => rows.splice(1, 0, [`new${rows.length}`, 70]);
/**
 * The index is that of the present list: r3 is at 3 to begin with, but after two arrivals r1 is
 * there. The id is kept, so the row stays the same one to the tracker.
 */
const resize = (index: number, height: number) => (rows: Rows) => rows.splice(index, 1, [rows[index]![0], height]);

describe('scrolled back, the line that a person reads stays where it is', () => {
    it.each<[string, number, ...((rows: Rows) => unknown)[]]>([
        ['a message arrives', 250, arrive],
        ['an older page comes', 250, (rows) => rows.push(['older', 5000])],
        ['the keyboard opens', 250, resize(0, 420)],
        ['the lowest row in sight grows', 250, resize(3, 900)],
        ['a row behind the dock grows', 250, resize(2, 900)],
        ['a row between it and the lowest one grows', 250, resize(4, 130)],
        ['the lowest row in sight folds away', 250, (rows) => rows.splice(2, 2)],
        ['a row comes between it and the lowest one', 250, (rows) => rows.splice(5, 0, ['header', 44])],
        ['near the oldest end a turn folds', 2300, (rows) => rows.splice(2, 8)],
        [
            'there the oldest rows are cut off first, and then the turn',
            2300,
            (rows) => rows.splice(-8),
            (rows) => rows.splice(2, 8, ...Array.from({ length: 8 }, (_, at): Rows[0] => [`r${at + 23}`, 100])),
        ],
        ['there the composer shrinks, and a row proves to be higher', 2300, resize(0, 20), resize(4, 300)],
    ])('when %s', async (_, offset, ...happenings) => {
        const { change, placeOf } = play(offset);
        // The chosen row is in sight from the start: from 250, r5 begins at 600 - 250 = 350 above
        // the bottom, and from 2300, r27 begins at 2800 - 2300 = 500.
        const line = offset > 1000 ? 'r27' : 'r5';
        const before = placeOf(line);
        // Where the oldest rows are cut off, r27 is gone after the first step and returns at index
        // 6 with the second. Its upper edge is then at 700, so the list has to end at 200 to show
        // it at 500 again.
        await change(...happenings);
        expect(placeOf(line)).toBe(before);
    });

    it('when rows are placed by guessed heights first, and measured later', async () => {
        const { change, placeOf } = play(1210);
        const before = placeOf('r15');
        // r13 lies below r15, so its loss of 90 has to come off the offset, 1210 to 1120, and go
        // back on with the second change. An error in either step would remain as a drift.
        await change(resize(13, 10));
        await change(resize(13, 100));
        expect(placeOf('r15')).toBe(before);
    });

    it('also under a dock that covers all rows for a while', async () => {
        const { change, placeOf } = play(250);
        const before = placeOf('r5');
        // A dock of 1000 is higher than the window of 800, so no row is in sight when the message
        // arrives. The place has to be kept from before, and the list ends at 250 + 70 = 320.
        for (const happen of [resize(0, 1000), arrive, resize(0, 100)]) await change(happen);
        expect(placeOf('r5')).toBe(before);
    });

    it('also where a long form folds away that was being read: what is left of it stands there', async () => {
        const { change, placeOf, scroll } = play(0);
        await change(resize(5, 2000));
        // The screen now shows 900 to 1700, which lies wholly within r5 with its 500 to 2500. No
        // other row is there to hold on to.
        scroll(900);
        await change(resize(5, 60));
        // Less its height, the place of r5 is that of its lower end. This has to come to the line
        // of reading at 480, which means an offset of 20.
        expect(placeOf('r5') - 60).toBe(480);
    });

    it.each([
        ['', [360], []],
        [', under a dock that has risen over all of it meanwhile', [360], [330, 100]],
        [', under such a dock', [360], [330]],
        [', after a keyboard that left no window', [360, 0, 360], []],
        [', with such a keyboard', [360, 0], []],
        [', and had no window until its keyboard was put away', [0, 360], []],
    ])('when the phone is turned and turned back%s', async (_, [first, ...windows], docks) => {
        const { change, placeOf, size, tracker } = play(1210);
        // The rows are placed in the new window first, and the tracker hears of the height
        // afterwards. It has to cope with a placement whose window it has not yet been told of.
        const resizeWindow = async (height: number) => {
            await change(() => Object.assign(size, { height }));
            tracker.resized(height);
        };
        const turn = async (height: number, width: number, factor: number) => {
            await change((rows) => {
                Object.assign(size, { width, height });
                // Only these rows are text. Those further up keep their height.
                for (const row of rows.slice(1, 19)) row[1] *= factor;
            });
            // The list places its rows once more before the window tells its height.
            await resizeWindow(height);
        };
        tracker.setBeyondRows(0, 88);
        // The line that is read is 480 above the bottom, and the row begins 10 above this line.
        expect(placeOf('r16')).toBe(490);
        // Rows half as high turn the 10 between the top of r16 and the line of reading into 5.
        // That line is at six tenths of the height in both positions: 480 of 800 and 216 of 360.
        await turn(first!, 800, 0.5);
        // A window of 0 has no line to compare. The case that ends with one is checked after the
        // phone has been turned back.
        for (const height of windows) await resizeWindow(height);
        // In a window of 360 the line that is read is 216 above the bottom.
        if (size.height > 0) expect(placeOf('r16')).toBeCloseTo(216 + 5);
        // A dock of 330 in a window of 360 covers the line of reading at 216. What lies there now
        // must not replace the place remembered from before.
        for (const height of docks) await change(resize(0, height));
        await turn(800, 400, 2);
        expect(placeOf('r16')).toBeCloseTo(490);
    });

    it('when a group above it is opened and closed', async () => {
        const { change, placeOf, tracker } = play(250);
        const before = placeOf('r5');
        // The group opens above r6, so 3000 more must leave the offset at 250. Passing null names
        // no row to hold, and the line of reading decides.
        for (const happen of [(rows: Rows) => rows.splice(7, 0, ['member', 3000]), (rows: Rows) => rows.splice(7, 1)]) {
            tracker.unfolds(null);
            await change(happen);
            expect(placeOf('r5')).toBe(before);
        }
    });

    it('when it is the upper end of a group by which that is closed', async () => {
        const { change, placeOf, tracker } = play(450);
        const before = placeOf('r10');
        // The line of reading is at 450 + 480 = 930, within r9, which is about to go. Naming r10
        // holds that row instead: its edge sinks from 1100 to 800, so the offset has to sink from
        // 450 to 150.
        tracker.unfolds('r10');
        await change((rows) => rows.splice(7, 3));
        expect(placeOf('r10')).toBe(before);
    });

    it.each([
        ['at the newest end', 0, 'r1'],
        ['further up', 250, 'r4'],
        ['above that line', 250, 'r8'],
    ])('when more lines of a row open %s: they come below what was pressed', async (_, offset, id) => {
        const { change, placeOf, tracker } = play(offset);
        tracker.touched();
        // Makes the upper edge of the pressed row the fixed point. For r4 that is 500 - 250 = 250;
        // at a height of 900 the edge is at 1300, and the list has to go to 1050.
        tracker.unfolds(id);
        const before = placeOf(id);
        // The list is placed anew before the lines are there, and they may come in two steps.
        for (const height of [100, 900, 1700]) {
            await change(resize(Number(id.slice(1)), height));
            expect(placeOf(id)).toBe(before);
        }
        // r1 was opened at the newest end, but the list has since moved up to keep its top in
        // place. A later message must not take the reader down again.
        await change(arrive);
        expect(placeOf(id)).toBe(before);
    });

    it('when a window gets so high that the newest end is near, and a message arrives', async () => {
        const { change, placeOf, scroll, size, tracker } = play(1210);
        scroll(500);
        // Here the tracker hears of the height before the rows are placed in it. The reader is 500
        // away from the newest end, less than half of the new window, and must still not be
        // followed.
        tracker.resized(1400);
        await change(() => Object.assign(size, { height: 1400 }));
        const before = placeOf('r9');
        await change(arrive);
        expect(placeOf('r9')).toBe(before);
    });

    it.each([
        ['before', ['window', 'list']],
        ['after', ['list', 'window']],
    ])(
        'when a window near the oldest end gets lower and higher again, and tells of it %s it pulls the list back',
        async (_, order) => {
            const { change, size, tracker, view } = play(2300);
            for (const height of [400, 800]) {
                // Does what a list does by itself: 3100 of content allows an offset of 2700 in a
                // window of 400, but 2300 at most in one of 800.
                view.offset = Math.min(view.offset, 3100 - height);
                // The new height can reach the tracker through resized() or along with a scroll,
                // in either order. The outcome has to be the same.
                for (const teller of order) {
                    if (teller === 'window') tracker.resized(height);
                    else tracker.scrolled(view.offset, height);
                }
                await change(() => Object.assign(size, { height }));
            }
            expect(view.offset).toBeCloseTo(2300);
        },
    );

    it('when another screen has covered the list meanwhile, and nobody has followed its rows', async () => {
        const { change, placeOf, tracker, view } = play(1210);
        const before = placeOf('r15');
        tracker.setCovered(true);
        // In a browser a covered list has no height.
        tracker.resized(0);
        await change(arrive);
        // The list loses its place while covered. No change() follows, so setCovered(false) has to
        // bring it back with an unanimated call. r15 has risen by 70, which makes 1210 into 1280.
        view.offset = 0;
        tracker.setCovered(false);
        expect(placeOf('r15')).toBe(before);
    });
});

it.each<[string, number[], boolean, number]>([
    ['has not left the newest end', [16], false, 0],
    ['has moved away in a small step', [17], false, 87],
    ['has come back to near it', [900, 200], false, 0],
    ['has come back, but not so near', [900, 201], false, 271],
    ['has come back with the finger still down', [900, 120], true, 190],
])('when a message arrives, whoever %s is followed or held', async (_, ways, isDragging, after) => {
    const { change, scroll, tracker, view } = play(0);
    // The cases pin two limits. Up to 16 from the newest end one is still followed, and 17 is
    // held, giving 17 + 70 = 87. Coming back counts from 200 on, while 201 gives 271. A finger
    // still down holds the list even at 120.
    ways.forEach(scroll);
    tracker.setDragging(isDragging);
    await change(arrive);
    expect(view.offset).toBe(after);
});

it('lines that open in a short list go up as far as there is room, and whoever saw all of it is followed', async () => {
    const { change, tracker, view } = play(0);
    await change((rows) => rows.splice(4));
    tracker.unfolds('r2');
    await change(resize(2, 300));
    await change(arrive);
    expect(view.offset).toBe(0);
    tracker.unfolds('r2');
    // r2 is at index 3 since the message came. Keeping its top in place would take 300, but the
    // content is now 970 high and leaves 170. At a height of 900 it is 1270, which leaves 470.
    await change(resize(3, 600));
    expect(view.offset).toBe(170);
    await change(resize(3, 900));
    expect(view.offset).toBe(470);
});

it('follows whoever touches the list anew after a drag of which the phone has told no end', async () => {
    const { change, tracker, view } = play(0);
    tracker.setDragging(true);
    // A new touch has to end the drag that is still noted, or the message would be held and leave
    // the list at 70.
    tracker.touched();
    await change(arrive);
    expect(view.offset).toBe(0);
});

it.each<[string, number, boolean, number, (rows: Rows) => unknown]>([
    ['the keyboard closes', 300, false, 0, resize(0, 100)],
    ['rows below them fold', 150, false, 0, (rows) => rows.splice(1, 2, ['folded', 20])],
    ['the keyboard closes while a finger moves the list', 300, true, 70, resize(0, 100)],
    ['the keyboard closes, but not quite to there', 337, false, 87, resize(0, 100)],
])('whoever reads on finds themselves at the newest end when %s', async (_, offset, isDragging, after, happen) => {
    const { change, scroll, tracker, view } = play(0);
    await change(resize(0, 420));
    scroll(offset);
    tracker.setDragging(isDragging);
    // Closing the keyboard takes 320 away below the reader. From 300 nothing is left, so the list
    // is at 0 and followed; from 337 it is at 17, just too far, and the message makes it 87.
    await change(happen);
    await change(arrive);
    expect(view.offset).toBe(after);
});

describe('a row that is watched', () => {
    it.each<[string, number, boolean, ...((rows: Rows) => unknown)[]]>([
        ['rises when a message arrives', 0, true, arrive],
        ['sinks when a lower one shrinks', 0, true, resize(3, 20)],
        ['rises with the keyboard', 0, true, resize(0, 420)],
        ['may have lifted its buttons when it grows itself', 0, true, resize(5, 300)],
        ['stays when a message arrives that one does not see', 250, false, arrive],
        ['stays when a row below it grows', 250, false, resize(4, 300)],
        ['moves when a row grows between it and the line that is read', 250, true, resize(6, 300)],
    ])('%s', async (_, offset, hasMoved, happen) => {
        const { change, scroll, tracker } = play(offset);
        let moves = 0;
        tracker.watch('r5', () => {
            moves += 1;
        });
        // The first placement after watch() calls back once, which gives the count to start from.
        await change(() => {});
        expect(moves).toBe(1);
        // Scrolling away and back must not call back by itself. The total of 2 or 1 below leaves
        // room for the change alone.
        scroll(offset + 120);
        scroll(offset);
        await change(happen);
        expect(moves).toBe(hasMoved ? 2 : 1);
    });

    it('moves when the window gets lower, and on the way back to the newest entry', async () => {
        const { change, scroll, tracker } = play(900);
        let moves = 0;
        tracker.watch('r5', () => {
            moves += 1;
        });
        await change(() => {});
        tracker.resized(500);
        expect(moves).toBe(2);
        // On the way back to the newest entry a scroll does count as a movement, unlike the
        // scrolls in the cases above.
        tracker.goOn();
        scroll(400);
        expect(moves).toBe(3);
    });
});

/** How far above the dock the row ends. */
const endOf = ({ placeOf }: ReturnType<typeof play>, id: string, height = 100) => placeOf(id) - height - 100;

describe('while an agent waits', () => {
    /** A list in which the row has begun to ask while the reader followed new entries. */
    async function ask(id = 'r1', offset = 0) {
        const list = play(offset);
        list.asking.add(id);
        // Changes no row, but places them again, which is how the tracker gets to know of the
        // request.
        await list.change(() => {});
        return list;
    }
    type List = Awaited<ReturnType<typeof ask>>;
    const askAnew =
        ({ asking }: List) =>
        (rows: Rows) =>
            asking.add(arrive(rows) && rows[1]![0]);

    describe('1. nothing but the reader moves the list', () => {
        it.each<[string, string, number, (list: List) => (rows: Rows) => unknown]>([
            ['a text comes', 'r1', 0, () => arrive],
            ['a second request comes', 'r1', 0, askAnew],
            ['a note comes below the answers that were pressed', 'r1', 0, () => resize(3, 124)],
            ['something is unfolded in the request', 'r1', 0, () => resize(3, 900)],
            ['by a screen reader, something is', 'r1', 0, ({ tracker }) => tracker.unfolds('r1') ?? resize(3, 900)],
            ['a diff further up opens more lines', 'r1', 0, ({ tracker }) => tracker.unfolds('r4') ?? resize(6, 900)],
            [
                'an earlier row asks',
                'r1',
                0,
                ({ asking }) =>
                    () =>
                        asking.add('r4'),
            ],
            ['a text comes and they are at the newest end of a long one', 'r3', 180, () => arrive],
        ])('when %s', async (_, id, offset, happen) => {
            const list = play(0);
            const { change, placeOf, scroll, tracker } = list;
            if (offset > 0) await change(resize(3, 900));
            list.asking.add(id);
            await change(arrive, arrive);
            scroll(900);
            // The two messages of 70 lie below the request, so 140 more than before shows it at
            // the same place as before they came.
            scroll(offset + 140);
            tracker.touched();
            const before = placeOf(id);
            // happen(list) is evaluated before change() begins, so unfolds() is told before the
            // rows alter. After two arrivals index 3 is r1 and index 6 is r4.
            await change(happen(list));
            await change(arrive);
            expect(placeOf(id)).toBe(before);
        });

        it('when they read in it just above a keyboard that leaves no room for its answers, and a text comes', async () => {
            const { asking, change, placeOf, scroll } = play(0);
            // The dock leaves 200 of the screen. r2 reaches from 670 to 1570, so at offset 0 its
            // lower end is 70 above the dock and most of it is out of sight.
            await change(resize(0, 600), resize(1, 70), resize(2, 900));
            asking.add('r2');
            await change(() => {});
            scroll(0);
            const before = placeOf('r2');
            await change(() => {});
            await change(arrive);
            expect(placeOf('r2')).toBe(before);
        });

        it('and a form that could not be sent comes back to its place', async () => {
            const list = await ask('r1');
            await list.change(resize(1, 500));
            list.tracker.touched();
            for (const height of [60, 500]) await list.change(resize(1, height));
            expect(endOf(list, 'r1', 500)).toBe(0);
        });

        it('but the answers rise with the dock, and stay in sight when the phone is turned', async () => {
            const list = await ask('r4');
            await list.change(arrive);
            expect(endOf(list, 'r4')).toBe(300);
            await list.change(resize(0, 200));
            // endOf() reckons with a dock of 100 whatever its height. The 400 here are 300 above
            // the real dock of 200, the same distance as before.
            expect(endOf(list, 'r4')).toBe(400);
            await list.change(resize(0, 100));
            list.tracker.resized(400);
            await list.change(() => Object.assign(list.size, { width: 800, height: 400 }));
            // 300 above the dock would be outside a window of 400. The list therefore brings the
            // lower end of r4 down to the dock.
            expect(endOf(list, 'r4')).toBe(0);
        });
    });

    describe('2. the list follows as far as the first request', () => {
        it('that comes with others and among many rows', async () => {
            const list = play(0);
            // The messages at 2 and 4 become new33 and new35. They are drawn one by one but placed
            // together, and the list has to stop at the older request, though eleven more rows
            // follow it.
            await list.change(
                ...Array.from({ length: 14 }, (_, at) => (at === 2 || at === 4 ? askAnew(list) : arrive)),
            );
            expect(endOf(list, 'new33', 70)).toBe(0);
            await list.change(arrive);
            expect(endOf(list, 'new33', 70)).toBe(0);
        });

        it.each([
            ['whose beginning is in sight, and stays there', 300, 200],
            ['whose beginning is not, and shows as much of it as there is room for', 600, 0],
        ])('that a row becomes which stood there before %s', async (_, height, end) => {
            const list = play(0);
            await list.change(resize(1, 200), resize(2, height - 150));
            // r2 begins to ask and then grows by 150. At 300 it ends at 600, in sight from offset
            // 0, so nothing moves. At 600 it ends at 900, above the screen, and the list goes to
            // 200, where its lower end meets the dock.
            await list.change(() => list.asking.add('r2'), resize(2, height));
            expect(endOf(list, 'r2', height)).toBe(end);
        });

        it.each([
            ['that stood there before them, and was asked since they last wrote', 'r15', 1300],
            ['but not one that is older', 'r9', 0],
        ])('%s', async (_, own, offset) => {
            // add() returns the set, so both marks are made. r15 is older than the request, which
            // is then still open: its lower end at 1400 less the dock gives 1300. r9 is newer, and
            // the request is passed over.
            const list = play(0, ({ asking, own: written }) => asking.add('r14') && written.add(own));
            await list.change(() => {});
            expect(list.view.offset).toBe(offset);
        });

        it('but not one that the person has gone past', async () => {
            const { change, scroll, view } = await ask('r5');
            // Going up and back to the newest end passes r5, after which it must not hold the list
            // any more, however many messages come.
            scroll(900);
            scroll(0);
            await change(...Array.from({ length: 8 }, () => arrive));
            scroll(0);
            await change(arrive);
            expect(view.offset).toBe(0);
        });
    });

    describe('3. an answer leads', () => {
        it.each<[string, string[], number, number | null]>([
            ['to none, if the answers of another one are in sight', ['r3', 'r12', 'r14'], 900, null],
            ['to the first one below', ['r2', 'r4', 'r12', 'r18'], 900, 300],
            ['to one at most a screen above', ['r12', 'r20', 'r25'], 900, 1900],
            ['to the newest end', ['r12', 'r28'], 900, 0],
        ])('%s', async (_, requests, offset, goal) => {
            const list = play(0);
            for (const id of requests) list.asking.add(id);
            list.scroll(offset);
            // The answer to r12. The goal puts the lower end of the next request on the dock: 400
            // - 100 = 300 for r4, 2000 - 100 = 1900 for r20.
            list.asking.delete('r12');
            await list.change(() => {});
            expect(list.boundFor()).toBe(goal);
        });

        it('also to a request that is drawn only on the way, however high the rows below prove to be', async () => {
            const list = await ask('r14');
            const { asking, arrive: getThere, boundFor, change } = list;
            asking.add('r3');
            asking.delete('r14');
            await change(() => {});
            expect(boundFor()).toBe(200);
            // r1 grows by 200 below the goal while the list is on its way, so the goal has to move
            // from 200 to 400 and be sent again.
            await change(resize(1, 300));
            expect(boundFor()).toBe(400);
            getThere();
            await change(arrive);
            expect(endOf(list, 'r3')).toBe(0);
        });

        it.each([
            ['the next request', ['r3', 'r14'], 200],
            ['the newest end', ['r14'], 0],
        ])('to %s, also where another screen covers the list on the way', async (_, requests, goal) => {
            const { asking, change, tracker, view } = await ask('r14');
            for (const id of requests) asking.add(id);
            asking.delete('r14');
            await change(() => {});
            // Half way to the goal. When the cover goes, the list has to be at the goal at once,
            // since nothing in this test carries an animated movement on.
            view.offset = 700;
            tracker.scrolled(700);
            tracker.setCovered(true);
            tracker.setCovered(false);
            expect(view.offset).toBe(goal);
            await change(arrive);
            // At the request the list holds, so 200 becomes 270. At the newest end it follows and
            // stays at 0, which the && keeps as it is.
            expect(view.offset).toBe(goal && goal + 70);
        });

        it('at once, where lines that come have pushed the movement on for half a second', async () => {
            // The clock has to be replaced before the movement starts, as the half second is
            // measured from there. The real one returns even if the test fails.
            vi.useFakeTimers();
            onTestFinished(() => void vi.useRealTimers());
            const list = await ask('r14');
            list.asking.add('r3');
            list.asking.delete('r14');
            await list.change(() => {});
            const ends: number[] = [];
            // Animated movement does not progress by itself here, so the row can reach the dock by
            // a direct jump alone. The sixth message comes after 5 x 100 ms, which is why the
            // first five are short of it.
            for (let line = 0; line < 7; line++) {
                await list.change(arrive);
                ends.push(endOf(list, 'r3'));
                vi.advanceTimersByTime(100);
            }
            expect(ends.map((end) => end === 0)).toEqual([false, false, false, false, false, true, true]);
        });

        it('from a long form that has folded away, and from a request that has come into sight by itself', async () => {
            const list = play(0);
            await list.change(resize(12, 900));
            for (const id of ['r12', 'r8', 'r2']) list.asking.add(id);
            list.scroll(1100);
            list.tracker.touched();
            await list.change(resize(12, 60));
            expect(endOf(list, 'r12', 60)).toBe(0);
            // The next request below is r8, which gives 800 - 100 = 700. r2 is further down and
            // has to wait.
            list.asking.delete('r12');
            await list.change(() => {});
            expect(list.boundFor()).toBe(700);

            // At 30 the reader is just too far up to be followed, and r3 was in sight without the
            // list having moved to it. Its answer still leads to the newest end.
            const reader = play(30);
            reader.asking.add('r3');
            await reader.change(() => {});
            reader.asking.delete('r3');
            await reader.change(() => {});
            expect(reader.boundFor()).toBe(0);
        });

        it('nobody who reads further up in the request', async () => {
            const { asking, boundFor, change, placeOf, scroll } = play(0);
            await change(resize(3, 1500));
            asking.add('r3');
            // r3 reaches from 300 to 1800, so its answers are far below the screen when it is
            // answered. Such a reader must be neither sent anywhere nor shifted.
            scroll(1000);
            const before = placeOf('r4');
            asking.delete('r3');
            await change(arrive);
            expect([boundFor(), placeOf('r4')]).toEqual([null, before]);
        });
    });

    describe('4. what somebody sends', () => {
        it.each([
            ['stands in sight together with the answers', 3, 70, true],
            ['waits below where there is no room for both', 9, 70, false],
            ['waits below a request that is higher than the screen', 0, 900, false],
        ])('%s', async (_, lines, height, isShown) => {
            const list = await ask('r1');
            await list.change(resize(1, height));
            // There is room for 700 above the dock. Three messages, the request and the new row
            // take 350 and fit; with nine messages it is 770, and the new row stays below.
            for (let line = 0; line < lines; line++) await list.change(arrive);
            const before = endOf(list, 'r1', height);
            list.tracker.sent();
            await list.change((rows) => arrive(rows) && list.own.add(rows[1]![0]));
            expect(list.view.offset === 0).toBe(isShown);
            const after = endOf(list, 'r1', height);
            if (!isShown) expect(after).toBe(before);
            await list.change(arrive);
            expect(endOf(list, 'r1', height)).toBe(after);
        });

        it('takes them along from where they read', async () => {
            const { boundFor, tracker } = play(1500);
            tracker.sent();
            expect(boundFor()).toBe(0);
        });
    });

    it('2. a request that grows its answers later is followed to their end, also by who has just answered another', async () => {
        const list = await ask('r1');
        list.tracker.touched();
        list.asking.delete('r1');
        await list.change(() => {});
        await list.change((rows) => rows.splice(1, 0, ['call', 70]));
        list.asking.add('call');
        await list.change(() => {});
        // The row asked at a height of 70 and gets its answers now. The list has to follow its
        // lower end, although the reader has touched the screen for the earlier request.
        await list.change(resize(1, 216));
        expect(endOf(list, 'call', 216)).toBe(0);
    });

    it('5. a second request waits below until the first one has its answer', async () => {
        const list = await ask('r1');
        await list.change(askAnew(list));
        expect(endOf(list, 'r1')).toBe(0);
        list.asking.delete('r1');
        await list.change(() => {});
        expect(list.boundFor()).toBe(0);
    });

    it('6. whoever scrolls away reads on, also by a key, and whoever comes back is led on', async () => {
        const { asking, boundFor, change, placeOf, scroll } = await ask('r1');
        await change(arrive, arrive, arrive);
        // No touch is told, as when a key scrolls. From here on the reader counts as gone, so the
        // answer to r20 sends the list nowhere.
        scroll(1000);
        const before = placeOf('r15');
        asking.add('r20');
        await change(arrive);
        asking.delete('r20');
        await change(arrive);
        expect([placeOf('r15'), boundFor()]).toEqual([before, null]);
        // After five messages r1 reaches from 450 to 550, above the dock that ends at 400. With
        // the request in sight again, its answer leads on.
        scroll(300);
        asking.delete('r1');
        await change(() => {});
        expect(boundFor()).toBe(0);
    });

    it('6. what somebody has jumped to counts as it is drawn, and not as it was guessed', async () => {
        const list = await ask('r9');
        const lower = (height: number) => Array.from({ length: 8 }, (_, at) => resize(at + 1, height));
        list.scroll(2000);
        // With eight rows guessed at 20, r9 reaches from 260 to 360 and seems to be in sight from
        // offset 0. At their real height of 100 it reaches from 900 to 1000, beyond the screen,
        // and must not hold the list.
        await list.change(...lower(20));
        list.view.offset = 0;
        // Told directly, since scroll() would place the rows at once after so long a jump, still
        // by their guessed heights.
        list.tracker.scrolled(0);
        await list.change(...lower(100));
        await list.change(arrive);
        expect(list.view.offset).toBe(0);
    });

    it('7. the round button leads to the answers of the request that one is inside, and then to the newest end', async () => {
        const { arrive: getThere, asking, boundFor, change, scroll, tracker } = play(0);
        await change(resize(4, 2000));
        asking.add('r4');
        scroll(1500);
        expect(tracker.showsButton()).toBe(true);
        tracker.goOn();
        expect(boundFor()).toBe(300);
        getThere();
        // 310 is past the 300 from which showsScrollButton() turns on, yet there is no button, as
        // the answers of r4 are in sight.
        scroll(310);
        expect(tracker.showsButton()).toBe(false);
        asking.clear();
        asking.add('r1');
        // The reverse: 260 is below that limit, but r1 ends at 200 and lies behind the dock, which
        // reaches to 360. The button has to offer the way to it.
        scroll(260);
        expect(tracker.showsButton()).toBe(true);
        asking.clear();
        scroll(1500);
        tracker.goOn();
        expect(boundFor()).toBe(0);
    });

    it('7. nobody is taken back from there by a request that came above them', async () => {
        const { arrive: getThere, asking, change, tracker, view } = play(1000);
        asking.add('r20');
        await change(() => {});
        tracker.goOn();
        getThere();
        // r20 still waits further up, at 2000. Having gone past it by the button, the reader is
        // followed like anyone at the newest end.
        await change(arrive);
        expect(view.offset).toBe(0);
    });
});

it('does not take it for a way back when the content has become shorter', async () => {
    const { change, scroll, view } = play(0);
    await change((rows) => rows.splice(9));
    scroll(100);
    // The content shrinks from 900 to 850, which pulls the list from 100 to 50. That is nearer to
    // the newest end, but the person did not scroll, so the next message is held: 50 + 70 = 120.
    await change((rows) => rows.splice(8, 1, ['r8', 50]));
    expect(view.offset).toBe(50);
    await change(arrive);
    expect(view.offset).toBe(120);
});

it('holds nothing on the way back to the newest entry, until the person turns round', async () => {
    const { change, scroll, tracker, view } = play(2000);
    tracker.goOn();
    scroll(1500);
    await change(resize(2, 300));
    expect(view.offset).toBe(1500);
    // 20 in the other direction ends the way back. The 200 added before left the offset alone, and
    // the 100 added now raise it to 1620.
    scroll(1520);
    await change(resize(2, 400));
    expect(view.offset).toBe(1620);
});

it('sends the list to a place once all is mounted that was placed before and after the call', () => {
    const frames: (() => void)[] = [];
    const sent: [number, boolean][] = [];
    const calls = new WaitingCalls(
        (...call) => sent.push(call),
        (call) => frames.push(call),
    );
    // Throws if no frame has been asked for, so this also checks that the calls keep asking for
    // one until they are sent.
    const mountNext = () => frames.shift()!();
    // This shift comes before the calls, which already reckon with it.
    calls.shift(200);
    calls.add(900, false);
    calls.add(500, true);
    // Two mounts are not enough to send anything. The shift of -30 between them changes both
    // waiting goals, 900 to 870 and 500 to 470, and the third mount sends them in the order in
    // which they were added.
    mountNext();
    calls.shift(-30);
    mountNext();
    expect([sent, calls.areThere()]).toEqual([[], true]);
    mountNext();
    // With nothing waiting, a shift changes no goal and asks for no further frame.
    calls.shift(10);
    expect([sent, calls.areThere(), frames]).toEqual([
        [
            [870, false],
            [470, true],
        ],
        false,
        [],
    ]);
});

it('gives its signals at their thresholds', () => {
    const at = (offsetY: number) => ({ offsetY, contentHeight: 3000, viewportHeight: 800 });
    // The end is at 3000 - 800 = 2200, so 1400 leaves 800 and 1401 leaves 799. Content without
    // height does not count as near its end.
    expect([at(1400), at(1401), { ...at(0), contentHeight: 0 }].map(isNearOldestEnd)).toEqual([false, true, false]);
    // At 2188 there are 12 left to the end, exactly 88 - 76, and that is no longer under the
    // header; with 13 left it is.
    expect([2187, 2188].map((offset) => liesUnderHeader(at(offset), 76, 88))).toEqual([true, false]);
    // Two limits keep the dock from flickering: with true it stays up to 48, and with false it
    // comes back at 16 and not yet at 17.
    expect([showsDock(48, true), showsDock(49, true), showsDock(17, false), showsDock(16, false)]).toEqual([
        true,
        false,
        false,
        true,
    ]);
    expect([300, 301].map(showsScrollButton)).toEqual([false, true]);
});
