import { screenMetrics } from '@/platform/screen/screenMetrics';
import { getDeviceType } from './deviceMetrics';

const window = screenMetrics.window();
const widest = getDeviceType() === 'tablet' ? 800 : Math.max(window.width, window.height);

/** How wide content grows at most, fixed at the start. On a phone that is the whole width, however it is held. */
export const layout = { maxWidth: widest, headerMaxWidth: widest } as const;
