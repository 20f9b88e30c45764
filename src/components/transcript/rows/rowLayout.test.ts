/*
 * Checks which rows a `RowLayout` has drawn and where they stand, without React or a real scroll
 * view. `play` takes the list's part: it plans, measures the drawn rows, tells the layout, and
 * holds the demand that comes back until `answer` draws it. The tests scroll or change the items,
 * then look at the places, the mounted ids and the number of urgent passes.
 */
import { expect, it } from 'vitest';
import { type Demand, type Drawing, RowLayout } from './rowLayout';
import { GUESSED_HEIGHT } from './rowPlaces';

const SCREEN = 800;

type Item = { id: string; height: number };
const rowsOf = (count: number, height: number, name = 'r'): Item[] =>
    Array.from({ length: count }, (_, at) => ({ id: `${name}${at}`, height }));

/** Plays the list and its scroll view: draws what is demanded, and measures what it draws. */
function play(first: Item[]) {
    let items = first;
    let drawing: Drawing<Item>;
    let demand: Demand = { reach: 0, isUrgent: true };
    let waiting: Demand | null = null;
    const view = { offset: 0, mounted: [] as string[], urgentPasses: 0 };
    const layout = new RowLayout({ shift: (from, to) => (view.offset += to - from), scrollTo: () => {} }, SCREEN);
    // A null answer keeps the demand that still waits, because the layout tells each need once.
    layout.tracker.subscribe(() => (waiting = layout.nextDemand() ?? waiting));

    const drawnRows = () => drawing?.items.slice(drawing.first, drawing.last + 1) ?? [];
    const plan = () => layout.plan(items, demand);
    // A plan that was made earlier may be passed in, which plays a drawing during which heights
    // have changed.
    function commit(planned = plan()) {
        const before = drawnRows().map(({ id }) => id);
        drawing = planned;
        for (const { id, height } of drawnRows()) {
            if (!before.includes(id)) view.mounted.push(id);
            layout.measured(id, height);
        }
        // Must come before `drawn`, which may raise the next demand at once.
        waiting = null;
        layout.drawn(drawing);
    }
    // With 'urgent' it stops at the first demand that can wait, and leaves that one waiting.
    function answer(only?: 'urgent') {
        while (waiting && (!only || waiting.isUrgent)) {
            demand = waiting;
            if (demand.isUrgent) view.urgentPasses += 1;
            commit();
        }
    }
    /** How far above the bottom of the screen the row begins. */
    const placeOf = (id: string) =>
        drawnRows()
            .slice(0, drawnRows().findIndex((row) => row.id === id) + 1)
            .reduce((sum, { height }) => sum + height, drawing.newer - view.offset);
    commit();
    answer('urgent');
    return {
        ...{ layout, view, plan, commit, answer, placeOf },
        count: () => drawnRows().length,
        isScreenFilled: () => drawing.newer <= view.offset && placeOf(drawnRows().at(-1)!.id) >= SCREEN,
        scrollTo(offset: number) {
            view.offset = offset;
            layout.tracker.scrolled(offset);
        },
        change(how: (now: Item[]) => Item[]) {
            items = how(items);
            commit();
            answer();
        },
    };
}

it.each([20, 80, 900])('fills the screen at once with rows %i high, and draws few beyond it', (height) => {
    const list = play(rowsOf(5_000, height));
    for (const offset of [0, 100_000, 30_000]) {
        list.scrollTo(offset);
        list.answer('urgent');
        expect(list.isScreenFilled()).toBe(true);
        list.answer();
        expect(list.count()).toBeLessThan(3 + (3 * SCREEN) / Math.min(height, GUESSED_HEIGHT));
    }
});

// Each step of 100 stays within the 350 that are drawn ahead. The count is reset first, since rows
// of 40, guessed at 80, need an urgent pass to fill the screen.
it('has the next rows ready for a finger that pulls', () => {
    const list = play(rowsOf(500, 40));
    list.answer();
    list.view.urgentPasses = 0;
    for (let offset = 100; offset < 5_000; offset += 100) {
        list.scrollTo(offset);
        list.answer();
    }
    expect(list.view.urgentPasses).toBe(0);
});

// The guess moves older rows 80 away, and the measured 30 brings them 50 back. Those near the
// limit stay drawn meanwhile, because rows are kept for longer than they are drawn ahead.
it('draws nothing but the new row, although that is lower than it was guessed to be', () => {
    const list = play(rowsOf(500, 30));
    list.answer();
    list.view.mounted = [];
    const coming = rowsOf(40, 30, 'new');
    for (const row of coming) list.change(([end, ...rest]) => [end!, row, ...rest]);
    expect(list.view.mounted).toEqual(coming.map(({ id }) => id));
});

it('keeps the rows that a person reads when a thousand come below them', () => {
    const list = play(rowsOf(500, 80));
    list.scrollTo(4_000);
    list.answer();
    const before = list.placeOf('r55');
    list.view.mounted = [];
    list.change(([end, ...rest]) => [end!, ...rowsOf(1_000, 25, 'new'), ...rest]);
    expect([list.placeOf('r55'), list.view.mounted]).toEqual([before, []]);
});

// The plan begins at r5 and leaves 400 for the rows below it. With r1 grown from 80 to 200 that
// room should be 520, so the layout demands an urgent pass, and r15 is back at 280.
it('keeps them when a row grows while the drawing that drops it is under way', () => {
    const list = play(rowsOf(500, 80));
    list.answer();
    list.scrollTo(1_000);
    const planned = list.plan();
    list.layout.measured('r1', 200);
    list.layout.remeasured();
    list.commit(planned);
    list.answer('urgent');
    expect(list.placeOf('r15')).toBe(16 * 80 - 1_000);
});

// After 8 urgent passes in a row the layout makes a demand that can wait, and there `play` stops
// answering.
it('lets the screen be shown between passes over rows that show nothing, and gets through them', () => {
    const list = play([...rowsOf(2_000, 0, 'blank'), ...rowsOf(50, 80)]);
    expect(list.view.urgentPasses).toBeLessThan(10);
    list.answer();
    expect(list.isScreenFilled()).toBe(true);
});
