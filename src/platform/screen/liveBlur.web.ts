/*
 * Reports that blurring works under moving views, without marking any.
 */
import type { LiveBlur } from './liveBlur.types';

export const liveBlur: LiveBlur = { isAvailable: true, needsStage: false };
