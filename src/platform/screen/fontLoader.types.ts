/** The file of each family. */
export type FontFiles = Record<string, string | number>;

/** Makes typefaces known by the names of their families. Resolves once texts and icons can be drawn. */
export type RegisterFonts = (letters: FontFiles, icons: FontFiles) => Promise<void>;
