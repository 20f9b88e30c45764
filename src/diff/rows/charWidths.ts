import { createStore } from 'zustand/vanilla';

/** The text whose width is measured. */
export const PROBE_TEXT = 'M'.repeat(50);

/** The width of one character of the code font, by font size. Each size is measured once for the whole app. */
export const charWidths = createStore<Readonly<Record<number, number>>>(() => ({}));

/** A width that no monospaced font has comes from a view that was not properly laid out. */
export function recordProbeWidth(fontSize: number, probeWidth: number): void {
    const width = probeWidth / PROBE_TEXT.length;
    if (fontSize in charWidths.getState() || !(width >= 0.35 * fontSize && width <= 1.2 * fontSize)) return;
    charWidths.setState({ [fontSize]: width });
}
