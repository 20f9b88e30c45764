/**
 * Starts and stops the phone's foreground service by the setting `keepAliveInBackground`. The service itself is a phone
 * facility: `platform/foregroundService` and its twin. The engine's start calls the first and the last of these, the
 * settings screen the first after each change, and a logout `stopKeepAliveService` before it loads the app again.
 * None of them fails.
 */

export async function syncKeepAliveWithSetting(): Promise<void> {}

export async function startKeepAliveService(): Promise<void> {}

export async function stopKeepAliveService(): Promise<void> {}

export function installKeepAliveAppStateGuard(): void {}
