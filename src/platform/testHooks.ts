/**
 * Handles by which a browser test plays the phone: `window.ombrixTest.setAppState('background')`.
 * Each browser twin adds its own under a name that says what happens to the phone.
 */
export function addTestHook(name: string, hook: (...values: never[]) => unknown): void {
    const host = globalThis as { ombrixTest?: Record<string, unknown> };
    host.ombrixTest ??= {};
    host.ombrixTest[name] = hook;
}
