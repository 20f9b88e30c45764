const PORTION = 50;

/** The indices at which the portions of a list begin. Rows that are appended later do not change them. */
export function portionStarts(count: number, weightOf: (index: number) => number = () => 1): number[] {
    const starts: number[] = [];
    let room = 0;
    for (let index = 0; index < count; index++) {
        if (room <= 0) {
            starts.push(index);
            room = PORTION;
        }
        room -= weightOf(index);
    }
    return starts;
}
