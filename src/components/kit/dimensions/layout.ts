import { screenMetrics } from '@/platform/screen/screenMetrics';
import { getDeviceType } from './deviceMetrics';

const { width, height } = screenMetrics.screen();
const widest = getDeviceType() === 'tablet' ? 800 : Math.max(width, height);

/**
 * How wide content grows at most, fixed at the start. On a phone that is the whole width, however it is held, and also
 * when the app was started in half of the screen.
 */
export const layout = { maxWidth: widest, headerMaxWidth: widest } as const;
