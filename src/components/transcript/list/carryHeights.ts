interface Height {
    height: number;
    isHeightMeasured?: boolean;
}

/** A row's place, in the form in which FlashList keeps it. */
export interface RowPlace extends Height {
    y: number;
}

type Row = { id: string };

interface PlacingList {
    getLayout(index: number): RowPlace | undefined;
}

/** No row is lower than this. */
const LEAST_HEIGHT = 20;
/**
 * With more new rows than this, the least height is a bad guess: many more of them than needed would seem to fit on the
 * screen, and would be drawn for nobody.
 */
const FEW = 12;

/** The median of the measured heights. A few very tall rows do not change it. */
function usualHeight(heights: Iterable<Height>): number {
    const measured = [...heights].filter(({ isHeightMeasured }) => isHeightMeasured).map(({ height }) => height);
    return measured.sort((first, second) => first - second)[measured.length >> 1] ?? LEAST_HEIGHT;
}

/**
 * FlashList keeps heights by position, so with each entry that comes or goes the rows beyond it take over the heights
 * of others. The list would then drop rows that it has to draw again a moment later. To be called before the list gets
 * the new entries: it gives each row its own height again. A new row counts as low until it is measured, so that it
 * pushes no row out of sight that is going to stay there.
 *
 * The first of the `held` rows that is still there also keeps its place. The list does not know yet that the scroll
 * view is going to follow this row. `setTruePlaces` ends that once the entries are drawn.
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

/** Lets the newest end begin at 0 again. Returns how far all rows have moved by this. */
export function setTruePlaces(list: PlacingList): number {
    const distance = 0 - (list.getLayout(0)?.y ?? 0);
    movePlaces(list, distance);
    return distance;
}
