import { createContext } from 'react';

/**
 * True inside a call that waits for permission: its lines and paths wrap, and are neither cut nor scrolled out of
 * sight.
 */
export const ShownWhole = createContext(false);
