import type { Ref } from 'react';
import type { View } from 'react-native';
import type { Lines } from './linesOf';

/**
 * Has whoever copies get a file's own lines, with their tabs, and also those that are marked but not drawn. The result
 * is for the view that holds the drawn lines, of which `firstLine` is the first.
 */
export type UseCopiedLines = (lines: Lines, firstLine: number) => Ref<View> | undefined;
