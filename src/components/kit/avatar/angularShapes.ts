/*
 * Builds the angular part of the generated shapes as SVG path strings. Block-like shapes go
 * through outline, which turns a list of corners around the middle, while radial ones place their
 * corners with polar directly. combine pairs each function with its parameter lists and gives
 * drawings that run when called. Overlapping pieces cut holes in each other: frames gets its rings
 * from this, and spokes has to keep its bars apart.
 */
import { seededRandom } from '@/utils/seededRandom';
import { combine, type Drawing } from './combine';
import { polar, polygon, range } from './paths';

/** A polygon by its corners, x and y in turn, measured from the middle and then turned around it. */
function outline(turn: number, ...corners: number[]): string {
    return polygon(
        range(corners.length / 2, (index) => {
            // Turns count clockwise from the top and y grows downwards, hence atan2(x, -y): the
            // corner 0, -40 gives 0 and the corner 30, 0 gives a quarter turn.
            const [x, y] = [corners[index * 2]!, corners[index * 2 + 1]!];
            return polar(Math.hypot(x, y), turn + Math.atan2(x, -y) / (2 * Math.PI));
        }),
    );
}

const block = (turn: number, left: number, top: number, right: number, bottom: number) =>
    outline(turn, left, top, right, top, right, bottom, left, bottom);

const burst = (spikes: number, depth: number) =>
    polygon(range(spikes * 2, (index) => polar(index % 2 ? 48 * depth : 48, index / spikes / 2)));

/** Outlines inside each other. */
const frames = (sides: number, count: number) =>
    range(count, (frame) => {
        // An even number of sides starts half a side further on, so a flat edge is on top and four
        // sides make an upright square. An odd number has a corner there.
        const [radius, start] = [48 * (1 - frame / (count + 0.35)), sides % 2 ? 0 : 0.5 / sides];
        return polygon(range(sides, (corner) => polar(radius, start + corner / sides)));
    }).join('');

const spokes = (count: number, width: number) =>
    range(count, (index) => {
        // Bars closer to the middle than width / 2 / tan(π / count) would overlap. Four bars 9
        // wide touch at 4.5 and therefore start at 6.3.
        const inner = width * 0.2 + width / 2 / Math.tan(Math.PI / count);
        return block((index + 0.5) / count, -width / 2, -47, width / 2, -inner);
    }).join('');

/**
 * Creatures of five by five blocks, the same on both sides. Each bit of the number is a block of the left side, three
 * to a row from the top.
 */
const creatures = [
    15548, 11516, 15606, 12030, 30198, 10226, 32122, 4847, 16217, 26073, 12249, 13266, 20346, 15613, 19709, 26092,
    12137, 26603, 24244, 31476, 15518, 28591, 31706, 27602,
];

function creature(blocks: number): string {
    const cell = 13.4;
    return range(25, (index) => {
        const [row, column] = [Math.floor(index / 5), index % 5];
        // Columns 0 to 4 read bits 0, 1, 2, 1, 0 of their row. In 15548 bits 2 to 5 are set but
        // not 0 and 1: the top row has its middle block alone, the second all five.
        const bit = row * 3 + Math.min(column, 4 - column);
        if (!((blocks >> bit) & 1)) return '';
        const [x, y] = [(column - 2.5) * cell, (row - 2.5) * cell];
        return block(0, x, y, x + cell, y + cell);
    }).join('');
}

const chevrons = (count: number, turn: number) =>
    range(count, (index) => {
        const pitch = 68 / (count + 0.6);
        const [top, thick] = [-40 + index * pitch, pitch * 0.66];
        const low = top + 24;
        return outline(turn, 0, top, 30, low, 30, low + thick, 0, top + thick, -30, low + thick, -30, low);
    }).join('');

const stairs = (steps: number, turn: number) => {
    const at = (step: number) => (66 * step) / steps - 33;
    // Each step adds a corner on the diagonal and one straight to the right of it. Three steps use
    // -33, -11, 11 and 33.
    const corners = range(steps, (step) => [at(step), at(step), at(step + 1), at(step)]).flat();
    return outline(turn, ...corners, 33, 33, -33, 33);
};

/** A block cut into slices that have slipped. */
const slices = (count: number, turn: number) =>
    range(count, (index) => {
        const pitch = 72 / count;
        const [top, slip] = [-36 + index * pitch, index % 2 ? 9 : -9];
        return block(turn, -27 + slip, top, 27 + slip, top + pitch * 0.86);
    }).join('');

const checks = (count: number, turn: number) =>
    range(count * count, (index) => {
        const cell = 66 / count;
        const [row, column] = [Math.floor(index / count), index % count];
        if ((row + column) % 2) return '';
        const [x, y] = [column * cell - 33, row * cell - 33];
        return block(turn, x, y, x + cell, y + cell);
    }).join('');

const wedges = (count: number) =>
    range(count, (index) => {
        const [turn, half] = [index / count, 0.25 / count];
        return polygon([polar(5, turn), polar(48, turn - half), polar(48, turn + half)]);
    }).join('');

const bolt = (turn: number) => outline(turn, 10, -46, -26, 6, -4, 6, -10, 46, 26, -8, 4, -8);

/** Halved squares that all point the same way. */
const flags = (count: number, turn: number) =>
    range(count * count, (index) => {
        const cell = 67 / count;
        const [x, y] = [(index % count) * cell - 33.5, Math.floor(index / count) * cell - 33.5];
        return outline(turn, x, y, x + cell, y + cell, x, y + cell);
    }).join('');

const corners = (count: number, turn: number) =>
    range(count, (index) => {
        const pitch = 66 / count;
        const from = -33 + index * pitch;
        const to = from + pitch * 0.6;
        return outline(turn, from, from, 33, from, 33, to, to, to, to, 33, from, 33);
    }).join('');

const columns = (seed: number, count: number) => {
    const random = seededRandom(seed * 31 + count);
    // This number is dropped. Without the call the heights would come from other places in the
    // sequence.
    random();
    const width = 68 / count;
    return range(count, (index) => {
        const left = -34 + index * width;
        return block(0, left, -34 + 46 * random(), left + width * 0.8, 34);
    }).join('');
};

const quarters = range(4, (quarter) => quarter / 4);
/**
 * Turns within half a circle. A bolt turned by half looks nearly like itself, so further eighths
 * would add near duplicates.
 */
const halfEighths = range(4, (eighth) => eighth / 8);

/**
 * Gives 118 drawings. Ids find their shape by position, so inserting, removing or reordering
 * entries, even a value in a list, gives existing ids other pictures.
 */
export const angularShapes: readonly Drawing[] = [
    ...combine(burst, [5, 7, 8, 12, 16], [0.4, 0.55, 0.7]),
    ...combine(frames, [3, 4, 5, 6, 8], [1, 2, 4]),
    ...combine(spokes, [4, 5, 6, 8], [9, 15]),
    ...combine(creature, creatures),
    ...combine(chevrons, [2, 3], quarters),
    ...combine(stairs, [3, 5], quarters),
    ...combine(slices, [3, 5], halfEighths),
    ...combine(checks, [3, 5], [0, 1 / 8]),
    ...combine(wedges, [4, 5, 6, 8]),
    ...combine(bolt, halfEighths),
    ...combine(flags, [2, 3], quarters),
    ...combine(corners, [2, 3], quarters),
    ...combine(columns, [1, 2], [3, 5]),
];
