/*
 * Marks a row at work with `aria-busy` and otherwise leaves the attribute out; the words go
 * unused.
 */
import type { RowAtWork } from './rowAtWork.types';

export const rowAtWork: RowAtWork = (isAtWork) => ({ 'aria-busy': isAtWork || undefined });
