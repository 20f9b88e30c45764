/*
 * Draws the rounded shapes that generated avatars are picked from, as SVG path strings around a
 * common middle. The functions put together arcs, circles or smoothed outlines, and combine turns
 * each function and its parameter lists into drawings that run when asked for. Overlapping parts
 * cut each other out, which gives many shapes their holes and rings. Turns count clockwise from
 * the top, with 1 for a full circle.
 */
import { seededRandom } from '@/utils/seededRandom';
import { combine, type Drawing } from './combine';
import { arc, circle, MIDDLE, type Point, pill, polar, range, smooth, write } from './paths';

type Centre = 'full' | 'hole' | 'dot' | 'ring';

/** Overlaps are cut out, so a circle in a shape is a hole and a circle in that hole a dot. */
function centre(kind: Centre, radius: number): string {
    if (kind === 'full') return '';
    if (kind === 'hole') return circle(radius);
    if (kind === 'dot') return circle(radius) + circle(radius * 0.55);
    // A thin gap around a large core: a radius of 10 cuts out to 12.5 and fills again from 8.5,
    // while a dot cuts at 10 and fills from 5.5.
    return circle(radius * 1.25) + circle(radius * 0.85);
}

/** Round petals side by side, like the edge of a biscuit. */
function scallops(petals: number, kind: Centre): string {
    const half = Math.PI / petals;
    // Each petal is a half circle over the line between two joints, with its far point at radius *
    // (cos + sin). This division puts that point at 47; four petals give joints at 33.2 and a
    // bulge of 23.5.
    const radius = 47 / (Math.cos(half) + Math.sin(half));
    const bulge = radius * Math.sin(half);
    const joints = range(petals, (index) => polar(radius, (index + 0.5) / petals));
    const petal = (joint: Point) => arc(bulge, 1, joint);
    return `M${write(...joints.at(-1)!)}${joints.map(petal).join('')}Z${centre(kind, radius * 0.36)}`;
}

/** An outline that swings between two distances from the middle. */
function flower(petals: number, depth: number, kind: Centre): string {
    const points = range(petals * 6, (index) => {
        // Six points make a petal: swing is 1 at its tip and 0 three points on. With a depth of
        // 0.3 the outline runs between 47 and 32.9.
        const swing = (1 + Math.cos((index / 6) * 2 * Math.PI)) / 2;
        return polar(47 * (1 - depth * (1 - swing)), index / (petals * 6));
    });
    return smooth(points) + centre(kind, 47 * (1 - depth) * 0.5);
}

/** Leaves that meet near the middle. */
function leaves(count: number, roundness: number): string {
    return range(count, (index) => {
        const from = polar(4, index / count);
        const to = polar(48, index / count);
        // The ends are 44 apart, so 22 would give a full circle. A roundness of 0.72 makes the
        // radius 30.6 and the leaf slimmer.
        const radius = 22 / roundness;
        return `M${write(...from)}${arc(radius, 1, to)}${arc(radius, 1, from)}Z`;
    }).join('');
}

/** Blades bent to one side. */
function pinwheel(blades: number, side: number): string {
    const sweep = side > 0 ? 1 : 0;
    return range(blades, (index) => {
        const turn = index / blades;
        const tip = polar(48, turn);
        // Half a blade's share of the rim, so the gaps are as wide as the blades. The side also
        // flips the sweeps, which mirrors the picture.
        const back = polar(48, turn + side / blades / 2);
        return (
            `M${write(MIDDLE, MIDDLE)}${arc(30, sweep, tip)}` +
            `${arc(48, sweep, back)}${arc(30, 1 - sweep, [MIDDLE, MIDDLE])}Z`
        );
    }).join('');
}

/** Pebbles, no two alike. One alone has a hole of its own shape. */
function pebbles(seed: number, count: number): string {
    // The turn is drawn first, then two numbers for each corner. This order is part of the
    // picture: an extra or moved call reshapes the pebbles.
    const random = seededRandom(seed * 7919 + 13);
    const turn = random();
    const pebble = (size: number, place: Point) =>
        smooth(range(5, (corner) => polar((31 + 17 * random()) * size, turn + (corner + 0.5 * random()) / 5, place)));
    if (count === 1) return pebble(1, [MIDDLE, MIDDLE]) + pebble(0.4, polar(5, turn));
    return range(count, (index) => {
        const size = 0.52 - 0.1 * index;
        return pebble(size, polar(48 * (1 - size), turn + index / count));
    }).join('');
}

/** Rings that all touch one point of the edge. */
function ripples(rings: number, turn: number): string {
    return range(rings, (index) => {
        const radius = 48 * (1 - index / rings);
        return circle(radius, polar(48 - radius, turn));
    }).join('');
}

const target = (rings: number) => range(rings, (index) => circle(48 * (1 - index / rings))).join('');

/** Bars of different lengths that fill a disc. */
function bars(count: number, turn: number, stagger: number): string {
    const pitch = 94 / count;
    const width = pitch * 0.72;
    const along = (distance: number, across: number): Point => polar(distance, turn, polar(across, turn + 0.25));
    return range(count, (index) => {
        const across = (index + 0.5) * pitch - 47;
        // Half the length that fits into the disc at this distance, less half the width for the
        // round ends. The max keeps the root real.
        const reach = Math.sqrt(Math.max(0, 48 ** 2 - (Math.abs(across) + width / 4) ** 2)) - width / 2;
        const shift = stagger * (index % 2 ? 1 : -1) * reach;
        return pill(along(-reach + Math.max(0, shift), across), along(reach + Math.min(0, shift), across), width);
    }).join('');
}

function beads(count: number, size: number, middle: number): string {
    // Radius and bead add up to 48. With six beads of size 1 they are 32 and 16, and neighbours
    // touch; a size of 0.8 leaves gaps.
    const radius = 48 / (1 + size * Math.sin(Math.PI / count));
    const bead = radius * size * Math.sin(Math.PI / count);
    const ring = range(count, (index) => circle(bead, polar(radius, index / count))).join('');
    return middle ? ring + circle((radius - bead) * middle) : ring;
}

/** Dots that grow towards one side. */
function halftone(turn: number): string {
    const towards = polar(1, turn, [0, 0]);
    const dots = range(25, (index) => {
        const line = Math.floor(index / 5) - 2;
        const [x, y] = [((index % 5) - 2 + (line % 2) / 2) * 18, line * 16];
        // From 5.5 a dot grows or shrinks with its distance along the turn. The furthest, 48.2
        // out, changes by 4.4 at most, so sizes stay above 0.
        const size = 5.5 + (x * towards[0] + y * towards[1]) / 11;
        return Math.hypot(x, y) + size > 50 ? '' : circle(size, [MIDDLE + x, MIDDLE + y]);
    });
    return dots.join('');
}

/** What is left of a disc when a smaller one has covered it from one side. */
function moon(turn: number, bite: number): string {
    // A bite of 32 puts the tips 48 degrees to each side, 69.9 apart. A radius of 32 cannot span
    // that, so SVG widens the arc to a half circle of 34.9.
    const tips = [-1, 1].map((side) => polar(47, turn + side * (bite / 240)));
    return `M${write(...tips[0]!)}A47 47 0 1 0 ${write(...tips[1]!)}A${write(bite, bite)} 0 1 1 ${write(...tips[0]!)}Z`;
}

/** Half rings above each other, like a rainbow. */
function arches(bands: number, turn: number, sun: number): string {
    const step = 46 / (bands + 0.5);
    const middle = polar(-20, turn);
    return (
        range(bands, (band) => {
            const outer = 46 - band * step;
            const inner = outer - step * 0.62;
            const end = (radius: number, side: number) => polar(radius, turn + side / 4, middle);
            return (
                `M${write(...end(outer, -1))}${arc(outer, 1, end(outer, 1))}` +
                `L${write(...end(inner, 1))}${arc(inner, 0, end(inner, -1))}Z`
            );
        }).join('') + (sun ? circle(sun, polar(-34, turn)) : '')
    );
}

/** Ribbons that swing across a disc. */
function waves(count: number, turn: number, swings: number): string {
    const pitch = 92 / count;
    const place = (along: number, across: number) => polar(along, turn + 0.25, polar(across, turn + 0.5));
    return range(count, (ribbon) => {
        const across = (ribbon + 0.5) * pitch - 46;
        const reach = Math.sqrt(46 ** 2 - Math.min(44, Math.abs(across) + pitch * 0.3) ** 2);
        const edge = (offset: number) =>
            range(9, (step) => {
                const along = (step / 4 - 1) * reach;
                const rounded = step % 8 ? offset : offset * 0.5;
                return place(along, across + rounded + pitch * 0.2 * Math.sin((along / 46) * Math.PI * swings));
            });
        // The second edge runs backwards, so the outline goes round the ribbon instead of crossing
        // it.
        return smooth([...edge(-pitch * 0.27), ...edge(pitch * 0.27).reverse()]);
    }).join('');
}

/** Drops that fall towards the middle, or away from it. */
function drops(count: number, outwards: number): string {
    return range(count, (index) => {
        const turn = index / count;
        const size = Math.min(15, 33 * Math.sin(Math.PI / count));
        const [round, tip] = outwards
            ? [polar(47 - size, turn), polar(3, turn)]
            : [polar(size + (count > 4 ? 10 : 4), turn), polar(48, turn)];
        const distance = Math.hypot(tip[0] - round[0], tip[1] - round[1]);
        const towardsTip = outwards ? turn + 0.5 : turn;
        // The angle at the round's middle between the tip and the point where the straight side
        // touches, as a part of a turn. A size of 15 and a distance of 29 give 0.16.
        const touch = Math.acos(Math.min(0.95, size / distance)) / (2 * Math.PI);
        const [left, right] = [polar(size, towardsTip - touch, round), polar(size, towardsTip + touch, round)];
        return `M${write(...tip)}L${write(...right)}A${write(size, size)} 0 1 1 ${write(...left)}Z`;
    }).join('');
}

/** Flat rounds that cross in the middle. */
function orbits(count: number, flatness: number): string {
    return range(count, (index) => {
        // Half a turn is shared out, since an orbit looks the same after one.
        const angle = index / count / 2;
        const [from, to] = [polar(48, angle), polar(-48, angle)];
        const half = (end: Point) => `A${write(48 * flatness, 48)} ${write(angle * 360)} 0 1 ${write(...end)}`;
        return `M${write(...from)}${half(to)}${half(from)}Z`;
    }).join('');
}

function eye(turn: number, pupil: Centre): string {
    const [from, to] = [polar(48, turn + 0.25), polar(48, turn - 0.25)];
    const lid = (end: Point) => arc(56, 1, end);
    return `M${write(...from)}${lid(to)}${lid(from)}Z${centre(pupil, 17)}`;
}

/** One half of a disc that a curve has cut in two. */
function swirl(turn: number): string {
    const [from, to] = [polar(47, turn), polar(-47, turn)];
    // The two small half circles bend opposite ways, which gives the curve its S.
    const small = (sweep: number, end: Point) => arc(23.5, sweep, end);
    return `M${write(...from)}${arc(47, 1, to)}${small(1, [MIDDLE, MIDDLE])}${small(0, from)}Z`;
}

/** Discs in a row, each larger than the one before. */
function row(turn: number): string {
    const sizes = [1, 0.6, 0.36];
    const scale = 47 / sizes.reduce((sum, size) => sum + size, 0);
    let end = -47;
    return sizes
        .map((size) => {
            const radius = size * scale;
            // Moves on by a diameter before the circle is placed. The radii 24, 14.4 and 8.6 fill
            // the way from -47 to 47, the largest lying opposite the turn.
            end += 2 * radius;
            return circle(radius, polar(end - radius, turn));
        })
        .join('');
}

/** Discs that cut each other where they overlap. */
const discs = (count: number, radius: number) =>
    range(count, (index) => circle(radius, polar(48 - radius, index / count))).join('');

/** A thick line wound around the middle. */
function spiral(turns: number, start: number, side: number): string {
    const steps = Math.round(turns * 10);
    const width = 48 / (turns + 0.5) / 2;
    const edge = (offset: number) =>
        range(steps + 1, (index) => {
            const part = index / steps;
            // At the end the last term takes off half the width, so the outer edge stops at 48.
            // The line thickens over its first third, and the floor of 0.5 keeps the inner edge
            // from passing the middle.
            return polar(
                Math.max(0.5, 48 * part + offset * Math.min(1, part * 3) - width * 0.5 * part),
                start + side * turns * part,
            );
        });
    return smooth([...edge(width / 2), ...edge(-width / 2).reverse()]);
}

const eighths = range(8, (eighth) => eighth / 8);
const quarters = range(4, (quarter) => quarter / 4);

/**
 * Gives 262 drawings, which come first among the shapes. A change of their number or order moves
 * the later ones too.
 */
export const organicShapes: readonly Drawing[] = [
    ...combine(scallops, [4, 5, 6, 8, 10, 12], ['full', 'hole', 'dot', 'ring']),
    ...combine(flower, [3, 4, 5, 6, 8], [0.3, 0.55], ['full', 'hole', 'dot']),
    ...combine(leaves, [3, 4, 5, 6, 8], [0.72, 0.88]),
    ...combine(pinwheel, [5, 6, 7, 8, 10], [1, -1]),
    ...combine(
        pebbles,
        range(5, (seed) => seed),
        [1, 2, 3],
    ),
    ...combine(ripples, [3, 4], eighths),
    ...combine(target, [2, 4, 6]),
    ...combine(bars, [3, 4, 5], [0, 1 / 8, 2 / 8, 3 / 8], [0, 0.5]),
    ...combine(beads, [5, 6, 8, 10], [0.8, 1], [0, 0.75]),
    ...combine(halftone, eighths),
    ...combine(moon, eighths, [32, 40]),
    ...combine(discs, [2, 3, 4, 5, 6], [24, 30]),
    ...combine(spiral, [1.5, 2.5], [0, 0.5], [1, -1]),
    ...combine(arches, [2, 3], quarters, [0, 9]),
    ...combine(waves, [3, 4], [0, 1 / 8, 2 / 8, 3 / 8], [1, 2]),
    ...combine(drops, [3, 4, 5, 6, 8], [0, 1]),
    ...combine(orbits, [2, 3, 4], [0.35, 0.55]),
    ...combine(eye, [0, 1 / 8, 2 / 8, 3 / 8], ['hole', 'dot']),
    ...combine(swirl, eighths),
    ...combine(row, eighths),
];
