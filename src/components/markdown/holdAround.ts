import { createContext } from 'react';

/** What a hold does on the message around. A link or an answer in it takes the press, and with it the hold. */
export const HoldAround = createContext<(() => void) | undefined>(undefined);
