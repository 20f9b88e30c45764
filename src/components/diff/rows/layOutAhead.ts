import type { View } from 'react-native';

/** The phone lays out a block of rows when the block is mounted, so nothing is left to do ahead. */
export function layOutAhead(_block: View | null): (() => void) | undefined {
    return undefined;
}
