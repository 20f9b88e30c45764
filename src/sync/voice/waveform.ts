/**
 * Turns decibel readings into bar levels and keeps a sliding window of the newest ones.
 */
export const VOICE_WAVEFORM_BAR_COUNT = 50;

export interface WaveformSample {
    id: number;
    level: number;
}

/** From 0 at -60 dB to 1 at 0 dB. */
export function normalizeMeteringDb(db: number | null | undefined): number {
    return typeof db === 'number' && Number.isFinite(db) ? Math.min(1, Math.max(0, (db + 60) / 60)) : 0;
}

/**
 * Ids go on counting while old samples drop out, so after 60 calls the window holds 10 to 59.
 */
export function appendWaveformSample(
    samples: readonly WaveformSample[],
    level: number,
    max = VOICE_WAVEFORM_BAR_COUNT,
): WaveformSample[] {
    return [...samples, { id: (samples.at(-1)?.id ?? -1) + 1, level }].slice(-max);
}
