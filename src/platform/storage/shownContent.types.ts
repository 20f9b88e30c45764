/** Deletes the files in which the device keeps pictures and voices that were shown, chosen or played. */
export type ClearShownContent = () => Promise<void>;
