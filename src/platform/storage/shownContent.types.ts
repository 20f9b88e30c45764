/**
 * Deletes the files in which the device keeps pictures and voices that were shown, chosen or played, and takes back the
 * app's notifications, which may name sessions.
 */
export type ClearShownContent = () => Promise<void>;
