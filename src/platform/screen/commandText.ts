import { readFromLeft } from '@/utils/strings/readFromLeft';
import type { CommandText } from './commandText.types';

/**
 * On the phone no style can set a text's direction. Invisible marks in the text do, and are copied along with a
 * selection.
 */
export const commandText: CommandText = readFromLeft;
