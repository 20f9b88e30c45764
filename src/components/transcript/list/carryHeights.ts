interface Height {
    height: number;
    isHeightMeasured?: boolean;
}

/** A row's place, as the list keeps it. */
export interface RowPlace extends Height {
    y: number;
}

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
 * Returns the heights of the positions that the list has not made yet, by their index.
 */
export function carryHeights(
    list: PlacingList,
    before: readonly { id: string }[],
    now: readonly { id: string }[],
): Map<number, Height> {
    const beyond = new Map<number, Height>();
    const first = before.findIndex(({ id }, index) => id !== now[index]?.id);
    if (first < 0 || first >= now.length || !list.getLayout(before.length - 1)) return beyond;

    const places = before.slice(first).map((_, index) => list.getLayout(first + index)!);
    const known = new Map<string, Height>();
    places.forEach(({ height, isHeightMeasured }, index) => {
        known.set(before[first + index]!.id, { height, isHeightMeasured });
    });
    const rows = now.slice(first);
    const isFew = rows.reduce((count, { id }) => (known.has(id) ? count : count + 1), 0) <= FEW;
    const unknown = { height: isFew ? LEAST_HEIGHT : usualHeight(known.values()), isHeightMeasured: true };

    let { y } = places[0]!;
    rows.forEach(({ id }, index) => {
        const height = known.get(id) ?? unknown;
        const place = places[index];
        if (place) Object.assign(place, height, { y });
        else beyond.set(first + index, height);
        y += height.height;
    });
    return beyond;
}
