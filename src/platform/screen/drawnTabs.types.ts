/** Prepares a text with tabs to be drawn. Whoever copies the text should copy the original. */
export type DrawTabs = (text: string) => string;
