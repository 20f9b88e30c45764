/** Times how long things take that a person waits for. */

const marks = new Map<string, number>();

const now = (): number => globalThis.performance?.now() ?? Date.now();

/** Remembers this moment under a name. */
export function perfMark(name: string): void {
    marks.set(name, now());
}

/** Logs how long ago `perfMark` was called with this name, if it was. */
export function perfSince(name: string, label: string): void {
    const since = marks.get(name);
    if (since !== undefined) console.log(`[perf] ${label} +${Math.round(now() - since)}ms since ${name}`);
}
