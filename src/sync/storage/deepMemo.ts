import { keepIfEqual } from '@/utils/values/keepIfEqual';

/**
 * Lets a selector return a new object each time without causing renders: as long as the result equals the one in
 * `cell`, the earlier object is returned.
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
