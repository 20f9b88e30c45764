export interface LibraryPicture {
    uri: string;
    fileName?: string | null;
}

/**
 * Opens the system's own picker, which needs no permission, and gives what was chosen: as it is, in the picker's order,
 * nothing when the person cancels. An old system may give more than the limit.
 */
export type ChoosePictures = (limit: number) => Promise<LibraryPicture[]>;
