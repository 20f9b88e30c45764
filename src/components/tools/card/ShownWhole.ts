import { createContext } from 'react';

/** Set for a call that waits for permission: none of its lines and paths is cut, or goes on out of sight. */
export const ShownWhole = createContext(false);
