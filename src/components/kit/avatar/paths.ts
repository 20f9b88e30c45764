// Pieces of SVG path data in a square of 100 by 100, and around its middle.

export type Point = readonly [x: number, y: number];

export const MIDDLE = 50;

const round = (value: number) => Math.round(value * 10) / 10;
/** Numbers, or a point spread out, as path data. */
export function write(...values: number[]): string {
    let text = '';
    for (const value of values) text += `${text && ' '}${round(value)}`;
    return text;
}

/** The point at a distance from the middle. Turns count clockwise from the top, 1 being the whole way round. */
export function polar(radius: number, turn: number, [x, y]: Point = [MIDDLE, MIDDLE]): Point {
    const angle = turn * 2 * Math.PI;
    return [x + radius * Math.sin(angle), y - radius * Math.cos(angle)];
}

export const range = <Value>(count: number, make: (index: number) => Value): Value[] =>
    Array.from({ length: count }, (_, index) => make(index));

/** An arc of a circle on to the next point. Sweep 1 runs clockwise. */
export const arc = (radius: number, sweep: number, to: Point): string =>
    `A${write(radius, radius)} 0 0 ${sweep} ${write(...to)}`;

export const polygon = (points: readonly Point[]): string => `M${points.map((point) => write(...point)).join('L')}Z`;

/** A closed curve through the points, without a corner. */
export function smooth(points: readonly Point[]): string {
    const at = (index: number) => points[(index + points.length) % points.length]!;
    const curves = points.map((_, index) => {
        const [before, from, to, after] = [at(index - 1), at(index), at(index + 1), at(index + 2)];
        return `C${write(
            from[0] + (to[0] - before[0]) / 6,
            from[1] + (to[1] - before[1]) / 6,
            to[0] - (after[0] - from[0]) / 6,
            to[1] - (after[1] - from[1]) / 6,
            ...to,
        )}`;
    });
    return `M${write(...at(0))}${curves.join('')}Z`;
}

export function circle(radius: number, [x, y]: Point = [MIDDLE, MIDDLE]): string {
    const half = (to: number) => `A${write(radius, radius)} 0 1 0 ${write(x + to * radius, y)}`;
    return `M${write(x - radius, y)}${half(1)}${half(-1)}Z`;
}

/** A bar with round ends between two points. */
export function pill(from: Point, to: Point, width: number): string {
    const length = Math.hypot(to[0] - from[0], to[1] - from[1]) || 1;
    const across: Point = [((to[1] - from[1]) / length) * (width / 2), ((from[0] - to[0]) / length) * (width / 2)];
    const end = `A${write(width / 2, width / 2)} 0 0 1 `;
    return (
        `M${write(from[0] + across[0], from[1] + across[1])}L${write(to[0] + across[0], to[1] + across[1])}` +
        `${end}${write(to[0] - across[0], to[1] - across[1])}L${write(from[0] - across[0], from[1] - across[1])}` +
        `${end}${write(from[0] + across[0], from[1] + across[1])}Z`
    );
}
