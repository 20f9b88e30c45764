/** Times how long things take that a person waits for. */

const marks = new Map<string, number>();

const now = (): number => globalThis.performance?.now() ?? Date.now();

/** Remembers this moment under a name. */
export function perfMark(name: string): void {
    marks.set(name, now());
}

/** Tells the console how long ago the moment was. Says nothing when there was none. */
export function perfSince(name: string, label: string): void {
    const since = marks.get(name);
    if (since !== undefined) console.log(`[perf] ${label} +${Math.round(now() - since)}ms since ${name}`);
}
