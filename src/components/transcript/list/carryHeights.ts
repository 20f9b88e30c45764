interface Height {
    height: number;
    isHeightMeasured?: boolean;
}

/** A row's place, as the list keeps it. */
export interface RowPlace extends Height {
    y: number;
}

type Row = { id: string };

interface PlacingList {
    getLayout(index: number): RowPlace | undefined;
}

/** No row is lower. */
const LEAST_HEIGHT = 20;
/** Were more taken to be that low, they would be drawn for nobody. */
const FEW = 12;

/** What most rows are not far from, however tall a few of them are. */
function usualHeight(heights: Iterable<Height>): number {
    const measured = [...heights].filter(({ isHeightMeasured }) => isHeightMeasured).map(({ height }) => height);
    return measured.sort((first, second) => first - second)[measured.length >> 1] ?? LEAST_HEIGHT;
}

/**
 * The list keeps heights by position, so with each entry that comes or goes the rows beyond it take over the heights of
 * others. It would then drop rows that it has to draw again a moment later. Called before it sees the entries, this gives
 * each row its own height. A new row counts as low until it is measured: it pushes out no row that is going to stay.
 *
 * The first of the held rows that is still there keeps its place too, since the list does not know yet that the scroll
 * view is going to follow it: `setTruePlaces` ends that once the entries are drawn.
 *
 * Returns the heights of the positions that the list has not made yet, by their index.
 */
export function carryHeights(
    list: PlacingList,
    before: readonly Row[],
    now: readonly Row[],
    held: readonly Row[],
): Map<number, Height> {
    const beyond = new Map<number, Height>();
    const isChanged = before.some(({ id }, index) => id !== now[index]?.id);
    if (!isChanged || now.length === 0 || !list.getLayout(before.length - 1)) return beyond;

    const places = before.map((_, index) => list.getLayout(index)!);
    const known = new Map(places.map((place, index) => [before[index]!.id, { ...place }]));
    const isFew = now.reduce((count, { id }) => (known.has(id) ? count : count + 1), 0) <= FEW;
    const unknown = { height: isFew ? LEAST_HEIGHT : usualHeight(places), isHeightMeasured: true };

    let y = 0;
    const edges = new Map<string, number>();
    now.forEach(({ id }, index) => {
        const { height, isHeightMeasured } = known.get(id) ?? unknown;
        if (places[index]) Object.assign(places[index], { y, height, isHeightMeasured });
        else beyond.set(index, { height, isHeightMeasured });
        edges.set(id, y);
        y += height;
    });
    const leading = held.find(({ id }) => known.has(id) && edges.has(id))?.id;
    if (leading !== undefined) movePlaces(list, known.get(leading)!.y - edges.get(leading)!);
    return beyond;
}

function movePlaces(list: PlacingList, distance: number): void {
    if (distance === 0) return;
    let place = list.getLayout(0);
    for (let index = 1; place; index++) {
        place.y += distance;
        place = list.getLayout(index);
    }
}

/** Lets the newest end begin at 0 again, and tells how far all rows have moved by it. */
export function setTruePlaces(list: PlacingList): number {
    const distance = 0 - (list.getLayout(0)?.y ?? 0);
    movePlaces(list, distance);
    return distance;
}
