/*
 * Adds no style of its own and leaves the line to `commandText`.
 */
import { commandText } from './commandText';
import type { StartCut } from './startCut.types';

export const startCut: StartCut = { style: {}, line: commandText };
