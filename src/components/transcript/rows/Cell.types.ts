import type { ReactNode } from 'react';
import type { RowLayout } from './rowLayout';

/** Stands round a row, and tells the layout how high it is: whenever it is drawn, and when it changes by itself. */
export interface CellProps {
    id: string;
    layout: RowLayout;
    children: ReactNode;
}
