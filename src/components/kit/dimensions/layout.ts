import { screenMetrics } from '@/platform/screen/screenMetrics';
import { getDeviceType } from './deviceMetrics';

const { width, height } = screenMetrics.screen();
const widest = getDeviceType() === 'tablet' ? 800 : Math.max(width, height);

/**
 * The largest width of content, fixed when the app starts. On a phone it is the longer side of the whole screen, so
 * that content always has the full width: in both orientations, and also after a start in split screen.
 */
export const layout = { maxWidth: widest, headerMaxWidth: widest } as const;
