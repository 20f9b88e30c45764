// A sweep crosses the label in the first part of the loop and waits outside it for the rest.
const SWEEP = 1700;
export const SHIMMER_LOOP = 2350;
export const SWEEP_FRACTION = SWEEP / SHIMMER_LOOP;

export function shimmerBandWidth(labelWidth: number): number {
    'worklet';
    return Math.max(44, labelWidth * 0.4);
}

/** Where the band's left edge stands in the label, at a progress of the loop from 0 to 1. */
export function shimmerBandOffset(progress: number, labelWidth: number): number {
    'worklet';
    const bandWidth = shimmerBandWidth(labelWidth);
    const crossed = Math.min(1, progress / SWEEP_FRACTION);
    return crossed * (labelWidth + bandWidth) - bandWidth;
}
