import type { ReactNode } from 'react';

/**
 * A layer over the whole of its parent, which must end at the screen's lower edge. Its children stand at the bottom,
 * clear of the navigation bar, and move up with the keyboard. The layer itself takes no touches.
 */
export type AboveKeyboardLayer = (props: { children: ReactNode }) => ReactNode;
