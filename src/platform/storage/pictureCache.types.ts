/** Deletes the files in which the views of pictures keep what they have shown. */
export type ClearPictures = () => Promise<void>;
