/** A row's place, as the list keeps it. */
export interface RowPlace {
    y: number;
    height: number;
    isHeightMeasured?: boolean;
}

interface PlacingList {
    getLayout(index: number): RowPlace | undefined;
    getFirstVisibleIndex(): number;
}

/** No row is lower. */
const LEAST_HEIGHT = 20;
/** Were more taken to be that low, they would be drawn for nobody. */
const FEW = 12;

/**
 * The list keeps heights by position, so with each new entry every row inherits the height of its neighbour. It would
 * then drop rows that it has to draw again a moment later. Called before it sees a few new rows in sight, this moves the
 * heights along. A new row counts as low until it is measured: it pushes out no row that is going to stay.
 */
export function carryHeights(list: PlacingList, before: readonly { id: string }[], now: readonly { id: string }[]) {
    const added = now.length - before.length;
    if (added < 1 || added > FEW || !list.getLayout(before.length - 1)) return;
    const first = before.findIndex(({ id }, index) => id !== now[index]!.id);
    if (first < 0 || before[first]!.id !== now[first + added]!.id || list.getFirstVisibleIndex() > first) return;

    const places = before.slice(first).map((_, index) => list.getLayout(first + index)!);
    let { y } = places[0]!;
    const low = Array.from({ length: added }, () => ({ height: LEAST_HEIGHT, isHeightMeasured: true }));
    const heights = [...low, ...places.map(({ height, isHeightMeasured }) => ({ height, isHeightMeasured }))];
    places.forEach((place, index) => {
        Object.assign(place, heights[index], { y });
        y += place.height;
    });
}
