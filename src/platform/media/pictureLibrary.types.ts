export interface LibraryPicture {
    uri: string;
    fileName?: string | null;
}

/**
 * Opens the system's own picker, which needs no permission. Returns the chosen pictures unchanged and in the picker's
 * order, or none when the person cancels. An old Android version may return more than the limit.
 */
export type ChoosePictures = (limit: number) => Promise<LibraryPicture[]>;
