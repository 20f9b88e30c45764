/*
 * Does nothing, as the phone's field needs no help to grow.
 */
import type { GrowField } from './fieldGrowth.types';

export const growField: GrowField = () => {};
