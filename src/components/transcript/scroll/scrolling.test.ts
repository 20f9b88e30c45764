import { describe, expect, it } from 'vitest';
import { AnchorPlace } from './anchorPlace';
import { isNearOldestEnd, liesUnderHeader, showsDock, showsScrollButton } from './scrollSignals';
import { ScrollTracker } from './scrollTracker';

type Rows = [id: string, height: number][];

/**
 * Scrolls as the phone does once rows and anchor have reached it: with each step back to the end of content that has
 * become shorter, and only after the last by as much as the anchor has moved.
 */
function createPhone(view: { offset: number }, end: () => number) {
    const anchor = new AnchorPlace();
    let followed = anchor.top;
    return {
        drawn: (offset: number, newEnd: number) => anchor.drawn(offset, newEnd),
        shift: (from: number, to: number, newEnd: number) => void anchor.shift(from, to, newEnd),
        step() {
            view.offset = Math.min(view.offset, end());
        },
        mount() {
            view.offset += anchor.top - followed;
            followed = anchor.top;
        },
    };
}

/** A list 800 high, with 100 of room for the dock and thirty rows of 100, "r1" being the newest. */
function play(offset: number) {
    const rows: Rows = [['dock', 100], ...Array.from({ length: 30 }, (_, at): Rows[0] => [`r${at + 1}`, 100])];
    const edgeAt = (index: number) => rows.slice(0, index + 1).reduce((sum, [, height]) => sum + height, 0);
    const view = { offset };
    const phone = createPhone(view, () => Math.max(0, edgeAt(rows.length - 1) - 800));
    const size = { width: 400, height: 800 };
    let bound: number | null = null;
    const asking = new Set<string>();
    const idAt = (index: number) => rows[index]![0];
    const placed = () => ({
        count: rows.length,
        idAt,
        edgeAt,
        asksAt: (index: number) => asking.has(idAt(index)),
        size,
    });
    const tracker = new ScrollTracker(placed, {
        drawn: phone.drawn,
        shift: phone.shift,
        scrollTo: (to, isAnimated) => {
            if (!isAnimated) view.offset = to;
            bound = to;
        },
    });
    tracker.resized(800);
    tracker.rowsPlaced();
    tracker.scrolled(offset);
    return {
        tracker,
        view,
        size,
        /** Rows that wait for an answer, drawn or not. */
        asking,
        /** Where the list was last sent. */
        boundFor: () => bound,
        /** How far above the bottom of the screen the row begins. */
        placeOf: (id: string) => edgeAt(rows.findIndex(([other]) => other === id)) - view.offset,
        scroll(to: number) {
            view.offset = to;
            tracker.scrolled(to);
        },
        /** All that happens at a stretch reaches the phone as one. The list draws each step, and places the last. */
        async change(...happenings: ((rows: Rows) => unknown)[]) {
            for (const happen of happenings) {
                happen(rows);
                phone.step();
                tracker.rowsDrawn();
            }
            tracker.rowsPlaced();
            phone.mount();
            await Promise.resolve();
            tracker.scrolled(view.offset);
        },
    };
}

const arrive = (rows: Rows) => rows.splice(1, 0, [`new${rows.length}`, 70]);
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
        const line = offset > 1000 ? 'r27' : 'r5';
        const before = placeOf(line);
        await change(...happenings);
        expect(placeOf(line)).toBe(before);
    });

    it('when rows are placed by guessed heights first, and measured later', async () => {
        const { change, placeOf } = play(1210);
        const before = placeOf('r15');
        await change(resize(13, 10));
        await change(resize(13, 100));
        expect(placeOf('r15')).toBe(before);
    });

    it('when the phone is turned: it is still in sight, and back in its place once the phone is upright again', async () => {
        const { change, placeOf, size, view } = play(1210);
        const turn = (height: number, width: number, factor: number) => (rows: Rows) => {
            Object.assign(size, { width, height });
            for (const row of rows.slice(1)) row[1] *= factor;
        };
        // The row begins 10 above the line that is read, 480 above the bottom.
        expect(placeOf('r16')).toBe(490);
        await change(turn(400, 800, 0.5));
        expect(placeOf('r16')).toBeCloseTo(240 + 5);
        await change(turn(800, 400, 2));
        expect(view.offset).toBeCloseTo(1210);
    });

    it('when a group above it is opened and closed', async () => {
        const { change, placeOf, tracker } = play(250);
        const before = placeOf('r5');
        for (const happen of [(rows: Rows) => rows.splice(7, 0, ['member', 3000]), (rows: Rows) => rows.splice(7, 1)]) {
            tracker.unfolds(null);
            await change(happen);
            expect(placeOf('r5')).toBe(before);
        }
    });

    it('when it is the upper end of a group by which that is closed', async () => {
        const { change, placeOf, tracker } = play(450);
        const before = placeOf('r10');
        tracker.unfolds('r10');
        await change((rows) => rows.splice(7, 3));
        expect(placeOf('r10')).toBe(before);
    });

    it('when a window gets so high that the newest end is near, and a message arrives', async () => {
        const { change, placeOf, scroll, size, tracker } = play(1210);
        scroll(500);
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
                view.offset = Math.min(view.offset, 3100 - height);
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
        await change(arrive);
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
    ways.forEach(scroll);
    tracker.setDragging(isDragging);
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
        await change(() => {});
        expect(moves).toBe(1);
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
        tracker.scrollToNewest();
        scroll(400);
        expect(moves).toBe(3);
    });
});

describe('a request that waits for its answer', () => {
    /** The third row from the newest end asks. */
    async function ask() {
        const list = play(0);
        const answer = list.tracker.keepStill('r3');
        await list.change(() => {});
        let moves = 0;
        list.tracker.watch('r3', () => {
            moves += 1;
        });
        await list.change(() => {});
        moves = 0;
        return { ...list, answer, moves: () => moves };
    }

    it('stands still while the agent writes on, and lets the list follow again once it has its answer', async () => {
        const { boundFor, change, answer, moves, placeOf, scroll, view } = await ask();
        const place = placeOf('r3');
        for (let line = 0; line < 5; line++) await change(arrive);
        expect([placeOf('r3'), moves()]).toEqual([place, 0]);
        answer();
        await change(resize(8, 40));
        expect(boundFor()).toBe(0);
        scroll(0);
        await change(arrive);
        expect(view.offset).toBe(0);
    });

    it('lets whoever goes to the newest end follow what comes', async () => {
        const { change, scroll, tracker, view } = await ask();
        await change(arrive);
        tracker.scrollToNewest();
        scroll(0);
        await change(arrive);
        expect(view.offset).toBe(0);
    });

    it.each([
        ['gives way to another one, where both can be seen', 100, 100, 0],
        ['stands still where another one leaves no room for it, though its answers come late', 100, 500, 500],
        ['stands still where another one would cut off its beginning', 500, 100, null],
    ])('%s', async (_, own, height, goal) => {
        const { boundFor, change, placeOf, tracker } = await ask();
        await change(resize(3, own));
        const place = placeOf('r3');
        await change(
            (rows) => {
                arrive(rows);
                tracker.keepStill(rows[1]![0]);
            },
            resize(1, 40),
        );
        await change(resize(1, height));
        expect([placeOf('r3'), boundFor()]).toEqual([place, goal]);
    });

    it('rises with the dock, and holds nothing out of sight', async () => {
        const { change, answer, placeOf, tracker, view } = await ask();
        const place = placeOf('r3');
        await change(resize(0, 400));
        expect(placeOf('r3')).toBe(place + 300);
        answer();
        tracker.keepStill('r12');
        await change(() => {});
        await change(arrive);
        expect(view.offset).toBe(0);
    });

    it('holds nothing once the header covers its answers', async () => {
        const { change, tracker, view } = play(0);
        tracker.setBeyondRows(0, 100);
        tracker.keepStill('r6');
        await change(() => {});
        await change(arrive);
        expect(view.offset).toBe(0);
    });

    it('leads to one that came below it and had no room, once it has its answer', async () => {
        const { change, scroll, answer, placeOf, tracker, view } = await ask();
        await change(resize(1, 500));
        let next = '';
        await change((rows) => {
            arrive(rows);
            next = rows[1]![0];
            tracker.keepStill(next);
        });
        await change(arrive, arrive);
        expect(view.offset).toBe(610);
        answer();
        await change(() => {});
        for (const offset of [400, 200, 140]) {
            scroll(offset);
            await change(() => {});
        }
        await change(arrive);
        expect(placeOf(next)).toBe(170);
    });

    it('is not passed over when it is drawn only on the way back', async () => {
        const { answer, boundFor, change, placeOf, scroll, tracker } = await ask();
        await change(arrive, arrive, arrive, arrive, arrive, arrive);
        answer();
        await change(() => {});
        expect(boundFor()).toBe(0);
        scroll(300);
        const late = 'new34';
        tracker.keepStill(late);
        await change(() => {});
        scroll(boundFor()!);
        await change(arrive);
        expect(placeOf(late)).toBe(170);
    });

    it('leads to one that was never drawn, however high the rows below that prove to be', async () => {
        const { answer, asking, boundFor, change, scroll, tracker } = await ask();
        await change(arrive);
        asking.add('new31');
        await change(arrive, arrive, arrive);
        answer();
        await change(() => {});
        expect(boundFor()).toBe(210);
        await change(resize(1, 300));
        expect(boundFor()).toBe(440);

        // Its answers take no tap while they slide under the finger.
        let moves = 0;
        tracker.watch('new31', () => {
            moves += 1;
        });
        for (const offset of [320, 380, 440]) scroll(offset);
        expect(moves).toBe(3);
    });

    it('holds nobody who reads further up', async () => {
        const { change, placeOf, scroll, tracker } = await ask();
        await change(arrive, arrive, arrive, arrive);
        tracker.setDragging(true);
        scroll(700);
        tracker.setDragging(false);
        const place = placeOf('r12');
        await change(arrive);
        expect(placeOf('r12')).toBe(place);
    });
});

it('does not take it for a way back when the content has become shorter', async () => {
    const { change, scroll, view } = play(0);
    await change((rows) => rows.splice(9));
    scroll(100);
    await change((rows) => rows.splice(8, 1, ['r8', 50]));
    expect(view.offset).toBe(50);
    await change(arrive);
    expect(view.offset).toBe(120);
});

it('holds nothing on the way back to the newest entry, until the person turns round', async () => {
    const { change, scroll, tracker, view } = play(2000);
    tracker.scrollToNewest();
    scroll(1500);
    await change(resize(2, 300));
    expect(view.offset).toBe(1500);
    scroll(1520);
    await change(resize(2, 400));
    expect(view.offset).toBe(1620);
});

it('gives its signals at their thresholds', () => {
    const at = (offsetY: number) => ({ offsetY, contentHeight: 3000, viewportHeight: 800 });
    expect([at(1400), at(1401), { ...at(0), contentHeight: 0 }].map(isNearOldestEnd)).toEqual([false, true, false]);
    expect([2187, 2188].map((offset) => liesUnderHeader(at(offset), 76, 88))).toEqual([true, false]);
    expect([showsDock(48, true), showsDock(49, true), showsDock(17, false), showsDock(16, false)]).toEqual([
        true,
        false,
        false,
        true,
    ]);
    expect([300, 301].map(showsScrollButton)).toEqual([false, true]);
});
