import { useRef } from 'react';
import { memoizeDeepEqual } from '../deepMemo';

/** For selectors of the store whose result is new each time but seldom different. */
export function useDeepEqual<Input, Result>(selector: (input: Input) => Result): (input: Input) => Result {
    const cell = useRef<Result | undefined>(undefined);
    return memoizeDeepEqual(selector, cell);
}
