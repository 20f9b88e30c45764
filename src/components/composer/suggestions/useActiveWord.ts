/*
 * Memoizes the active word by the selection's two numbers, so a new selection object with equal
 * positions causes no new search.
 */
import { useMemo } from 'react';
import type { TextSelection } from '@/components/kit/textField/textFieldRecord';
import { findActiveWordString } from './activeWord';

export function useActiveWord(
    text: string,
    { start, end }: TextSelection,
    prefixes?: readonly string[],
): string | null {
    return useMemo(() => findActiveWordString(text, { start, end }, prefixes) ?? null, [text, start, end, prefixes]);
}
