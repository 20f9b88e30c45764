export type Lines = Pick<readonly string[], 'length' | 'slice'>;

/** The start of a line is remembered for one line out of this many. */
const STEP = 25;

/**
 * The lines of a text. They are cut out when they are asked for, since few lines of a long file are ever drawn. A line
 * break at the end does not begin another line.
 */
export function linesOf(text: string): Lines {
    const starts: number[] = [];
    let length = 0;
    for (let start = 0; start < text.length; start = text.indexOf('\n', start) + 1 || text.length) {
        if (length++ % STEP === 0) starts.push(start);
    }
    const slice = (from = 0, to = length) => {
        if (from >= length) return [];
        const skipped = from - (from % STEP);
        const stretch = text.slice(starts[skipped / STEP], starts[Math.ceil(to / STEP)]);
        return stretch.split('\n').slice(from - skipped, Math.min(to, length) - skipped);
    };
    return { length, slice };
}
