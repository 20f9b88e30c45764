export type Lines = Pick<readonly string[], 'length' | 'slice'>;

/** Only one line in so many has its place noted. */
const STEP = 25;

/** Cut out when they are asked for: of a long file few are ever drawn. A last line break begins no further line. */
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
