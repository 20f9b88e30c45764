import { columnsOf } from '@/utils/strings/columnsOf';
import type { DiffFile, DiffRow } from '../model';
import { LONGEST_DRAWN } from './geometry';

/** A line of prose is a whole paragraph, which can only be read if it breaks. Code scrolls sideways instead. */
export const isProse = ({ language }: Pick<DiffFile, 'language'>): boolean => language === 'markdown';

const MOST_ROWS = 40;
/** Some four screens of a phone: a changed line shows as it was and as it is now, however long it is. */
const MOST_LINES = 210;
const COLUMNS = 50;

/** After how many rows prose folds where something else follows it: earlier than code, since its rows are higher. */
export function proseFold(rows: readonly DiffRow[]): number {
    let lines = 0;
    const fold = rows.findIndex((row, index) => {
        lines += 1 + (row.kind === 'line' ? columnsOf(row.text.slice(0, LONGEST_DRAWN)) / COLUMNS : 0);
        return index === MOST_ROWS || lines > MOST_LINES;
    });
    return fold < 0 ? rows.length : fold;
}
