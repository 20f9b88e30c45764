/** A text as the screen draws its tabs. Whatever is copied is the text itself. */
export type DrawTabs = (text: string) => string;
