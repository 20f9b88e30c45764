import { keepIfEqual } from '@/utils/values/keepIfEqual';

/**
 * Lets a selector build its result anew each time: while the result equals the one in the cell, that one is returned,
 * and whoever watches it sees no change.
 */
export function memoizeDeepEqual<Input, Result>(
    selector: (input: Input) => Result,
    cell: { current: Result | undefined },
): (input: Input) => Result {
    return (input) => {
        cell.current = keepIfEqual(cell.current, selector(input));
        return cell.current;
    };
}
