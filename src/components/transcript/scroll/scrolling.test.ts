import { describe, expect, it } from 'vitest';
import { isNearOldestEnd, liesUnderHeader, showsDock, showsScrollButton } from './scrollSignals';
import { ScrollTracker } from './scrollTracker';

type Rows = [id: string, height: number][];

/** A list 800 high, with 100 of room for the dock and thirty rows of 100, "r1" being the newest. */
function play(offset: number) {
    const rows: Rows = [['dock', 100], ...Array.from({ length: 30 }, (_, at): Rows[0] => [`r${at + 1}`, 100])];
    const edgeAt = (index: number) => rows.slice(0, index + 1).reduce((sum, [, height]) => sum + height, 0);
    const view = { offset };
    const tracker = new ScrollTracker(() => ({ count: rows.length, idAt: (index) => rows[index]![0], edgeAt }), {
        shift: (from, to) => {
            view.offset += to - from;
        },
        scrollTo: (to, isAnimated) => {
            if (!isAnimated) view.offset = to;
        },
    });
    tracker.resized(800);
    tracker.rowsPlaced();
    tracker.scrolled(offset);
    return {
        tracker,
        view,
        /** How far above the bottom of the screen the row begins. */
        placeOf: (id: string) => edgeAt(rows.findIndex(([other]) => other === id)) - view.offset,
        change(how: (rows: Rows) => unknown) {
            how(rows);
            tracker.rowsPlaced();
        },
    };
}

const arrive = (rows: Rows) => rows.splice(1, 0, [`new${rows.length}`, 70]);
const resize = (index: number, height: number) => (rows: Rows) => rows.splice(index, 1, [rows[index]![0], height]);

describe('scrolled back, the line that a person reads stays where it is', () => {
    it.each<[string, (rows: Rows) => unknown]>([
        ['a message arrives', arrive],
        ['an older page comes', (rows) => rows.push(['older', 5000])],
        ['the keyboard opens', resize(0, 420)],
        ['the lowest row in sight grows', resize(3, 900)],
        ['a row behind the dock grows', resize(2, 900)],
        ['the lowest row in sight folds away', (rows) => rows.splice(2, 2)],
        ['a group above opens', (rows) => rows.splice(7, 0, ['member', 3000])],
    ])('when %s', (_, how) => {
        const { change, placeOf } = play(250);
        const before = placeOf('r5');
        change(how);
        expect(placeOf('r5')).toBe(before);
    });

    it('when rows are placed by guessed heights first, and measured later', () => {
        const { change, placeOf, tracker, view } = play(1210);
        const before = placeOf('r15');
        change(resize(13, 10));
        tracker.scrolled(view.offset);
        change(resize(13, 100));
        expect(placeOf('r15')).toBe(before);
    });
});

it.each([
    [200, false, 0],
    [201, false, 271],
    [120, true, 190],
])('at %i (finger down: %s) a new message leaves the list at %i', (offset, isDragging, after) => {
    const { change, tracker, view } = play(offset);
    tracker.setDragging(isDragging);
    change(arrive);
    expect(view.offset).toBe(after);
});

it('holds nothing on the way back to the newest entry, until the person turns round', () => {
    const { change, tracker, view } = play(2000);
    const scroll = (offset: number) => {
        view.offset = offset;
        tracker.scrolled(offset);
    };
    tracker.scrollToNewest();
    scroll(1500);
    change(resize(2, 300));
    expect(view.offset).toBe(1500);
    scroll(1520);
    change(resize(2, 400));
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
