import { Platform } from 'react-native';
import type { LiveBlur } from './liveBlur.types';

/** Before Android 12 a blur is drawn without the graphics chip: too slow for a view that moves. */
export const liveBlur: LiveBlur = { isAvailable: Number(Platform.Version) >= 31, needsStage: true };
