const PORTION = 50;

/** Where the portions of a list begin. What is appended to it moves none of them. */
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
