/** The offsets of a shake: out of rest, to and fro, and back to rest. */
export function shakeKeyframes(amplitude = 3, swings = 4, decay = false): number[] {
    const swing = (index: number) => ((index % 2 === 0 ? 1 : -1) * amplitude) / (decay ? index + 1 : 1);
    return [0, ...Array.from({ length: swings }, (_, index) => swing(index)), 0];
}
