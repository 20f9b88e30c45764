/** Makes the system's own buttons at the bottom of the screen light, for a dark page, or dark. */
export type SetNavigationButtons = (look: 'light' | 'dark') => void;
