import { createContext } from 'react';

/** Called as the person opens more lines of a diff. A list that keeps their place needs to know in which row. */
export const OpensLines = createContext<(() => void) | null>(null);
