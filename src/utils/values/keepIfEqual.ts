import { deepEqual } from './deepEqual';

/** Keeps the earlier value where the new one says the same, so that whoever compares by identity sees no change. */
export function keepIfEqual<Value>(previous: Value | undefined, next: Value): Value {
    return previous !== undefined && deepEqual(previous, next) ? previous : next;
}
