export type Drawing = () => string;

type Choices<Values extends unknown[]> = { [Index in keyof Values]: readonly Values[Index][] };

/** A drawing for each way to choose one value from every list. The last list changes fastest. */
export function combine<Values extends unknown[]>(
    draw: (...values: Values) => string,
    ...choices: Choices<Values>
): Drawing[] {
    const ways = choices.reduce<unknown[][]>(
        (chosen, values) => chosen.flatMap((way) => values.map((value) => [...way, value])),
        [[]],
    );
    return ways.map((way) => () => draw(...(way as Values)));
}
