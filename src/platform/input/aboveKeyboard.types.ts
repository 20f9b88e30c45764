import type { ReactNode } from 'react';

/**
 * A layer over the whole of its parent, which ends at the screen's lower edge. What it holds stands at the bottom, clear
 * of the navigation bar, and rides on the keyboard. The layer itself takes no touches.
 */
export type AboveKeyboardLayer = (props: { children: ReactNode }) => ReactNode;
