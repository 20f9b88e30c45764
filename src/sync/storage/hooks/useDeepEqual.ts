import { useRef } from 'react';
import { memoizeDeepEqual } from '../deepMemo';

/** For selectors that build a new object each time, though its content seldom changes. */
export function useDeepEqual<Input, Result>(selector: (input: Input) => Result): (input: Input) => Result {
    const cell = useRef<Result | undefined>(undefined);
    return memoizeDeepEqual(selector, cell);
}
