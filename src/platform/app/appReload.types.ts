/** Starts the app's code anew, at its first screen. Code after the call may still run for a moment. */
export type ReloadApp = () => Promise<void>;
