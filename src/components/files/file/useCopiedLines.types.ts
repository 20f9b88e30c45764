import type { Ref } from 'react';
import type { View } from 'react-native';
import type { Lines } from './linesOf';

/**
 * Has whoever copies get a file's own lines, with their tabs, and also those that are marked but not drawn. `view` is
 * for the view that holds the drawn blocks. The blocks in `held`, told by their first lines, stay drawn wherever one
 * scrolls: a marking begins or ends in them, and a browser would move that end to another line. `starts` is given for
 * lines that break, which have no computed places: the first lines of the blocks, one after the other.
 */
export type UseCopiedLines = (
    lines: Lines,
    starts?: readonly number[],
) => { view?: Ref<View>; held: readonly number[] };
