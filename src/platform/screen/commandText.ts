import { readFromLeft } from '@/utils/strings/readFromLeft';
import type { CommandText } from './commandText.types';

/** The phone's texts have no style for their direction: marks in the text tell it, and a selection takes them along. */
export const commandText: CommandText = readFromLeft;
