import { createContext } from 'react';

/** Tells a control whenever the place where it stands has moved by itself. Gives the function that ends this. */
export type Ground = (onMove: () => void) => () => void;

/** Of what scrolls, or stands upon things that come and go. Elsewhere nothing moves but with the whole screen. */
export const GroundContext = createContext<Ground | null>(null);
