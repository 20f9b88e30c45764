/** Starts the app's code anew, at its first screen. What comes after the call may still run for a moment. */
export type ReloadApp = () => Promise<void>;
