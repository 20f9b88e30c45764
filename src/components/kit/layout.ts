import { screenMetrics } from '@/platform/screenMetrics';
import { calculateDeviceDimensions, determineDeviceType } from '@/utils/deviceClass';

const { width, height } = screenMetrics.screen();
const isTablet = determineDeviceType(calculateDeviceDimensions(width, height).diagonalInches) === 'tablet';
const window = screenMetrics.window();
const widest = isTablet ? 800 : Math.max(window.width, window.height);

/** How wide content grows at most, fixed at the start. On a phone that is the whole width, however it is held. */
export const layout = { maxWidth: widest, headerMaxWidth: widest } as const;
