/** Makes typefaces known by the names under which their files are given. Resolves once texts can be drawn. */
export type RegisterFonts = (fonts: Record<string, string | number>) => Promise<void>;
