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
/** More than a screen holds would be drawn for nobody, were all taken to be that low. */
const FEW = 12;

/**
 * The list keeps heights by position, so with each new entry every row inherits the height of its neighbour. It would
 * then drop rows that it has to draw again a moment later. Called before it sees the new rows, this moves the heights
 * along. A new row in sight counts as low until it is measured: it pushes out no row that is going to stay.
 */
export function carryHeights(list: PlacingList, before: readonly { id: string }[], now: readonly { id: string }[]) {
    const count = Math.min(before.length, now.length);
    let first = 0;
    while (first < count && before[first]!.id === now[first]!.id) first++;
    if (first === count || !list.getLayout(before.length - 1)) return;

    const known = new Map<string, RowPlace>();
    for (let index = first; index < before.length; index++) known.set(before[index]!.id, { ...list.getLayout(index)! });
    let fewLeft = list.getFirstVisibleIndex() <= first ? FEW : 0;
    let { y } = list.getLayout(first)!;
    for (let index = first; index < count; index++) {
        const place = list.getLayout(index)!;
        const own = known.get(now[index]!.id);
        const isLow = !own && fewLeft-- > 0;
        place.isHeightMeasured = isLow || own?.isHeightMeasured === true;
        if (place.isHeightMeasured) place.height = own?.height ?? LEAST_HEIGHT;
        place.y = y;
        // Asked again, the list guesses the height of a row that it has not measured.
        y += list.getLayout(index)!.height;
    }
}
