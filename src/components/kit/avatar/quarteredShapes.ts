import { arc, circle, MIDDLE, type Point, polar, write } from './paths';

const pie = (radius: number, turn: number) =>
    `M${MIDDLE} ${MIDDLE}L${write(...polar(radius, turn))}${arc(radius, 1, polar(radius, turn + 0.25))}Z`;

const REACH = 48;
/** Radius of a disc that just fits into a quarter. */
const INSET = REACH / (1 + Math.SQRT2);

/** What can stand in a quarter of the disc, given where the quarter begins. */
const pieces: Record<string, (turn: number) => string> = {
    '.': () => '',
    P: (turn) => pie(REACH, turn),
    p: (turn) => pie(REACH / 2, turn),
    R: (turn) => pie(REACH, turn) + pie(REACH * 0.55, turn),
    T: (turn) => `M${MIDDLE} ${MIDDLE}L${write(...polar(REACH, turn))}L${write(...polar(REACH, turn + 0.25))}Z`,
    S: (turn) => {
        const side = REACH / Math.SQRT2;
        const corners: Point[] = [polar(side, turn), polar(REACH, turn + 0.125), polar(side, turn + 0.25)];
        return `M${MIDDLE} ${MIDDLE}${corners.map((corner) => `L${write(...corner)}`).join('')}Z`;
    },
    C: (turn) => circle(INSET * 0.96, polar(INSET * Math.SQRT2, turn + 0.125)),
    // A leaf from the middle to the edge.
    L: (turn) => {
        const tip = polar(REACH, turn + 0.125);
        return `M${MIDDLE} ${MIDDLE}${arc(34, 1, tip)}${arc(34, 1, [MIDDLE, MIDDLE])}Z`;
    },
    // A leaf along the edge.
    B: (turn) => {
        const [from, to] = [polar(REACH, turn), polar(REACH, turn + 0.25)];
        return `M${write(...from)}${arc(REACH, 1, to)}${arc(REACH, 1, from)}Z`;
    },
};

/** The quarters of each shape, clockwise from the top right. */
const patterns = (
    'P.P. PC.C PPC. RPRP SPSP TPTP PLPL CPCP RCRC PSRC ' +
    'TTTP SSSP CCCP PPPC PPPS PPPT LLLP RRRP PPPR LLPP ' +
    'CCPP SSPP TTPP RRPP BPBP BCBC LSLS TCTC RSRS RTRT ' +
    'PCSL TRCP SLRT CBPS pPpP pRpR P.CS R.PC T.TP LCLP'
).split(' ');

export const quarteredShapes = patterns.map(
    (pattern) => () => [...pattern].map((piece, index) => pieces[piece]!(index / 4)).join(''),
);
