import { screenMetrics } from '@/platform/screen/screenMetrics';
import { isLandscape, isTabletWide } from '@/utils/deviceClass';
import { getHeaderHeight } from './deviceMetrics';

/** The usable area in points. It follows rotation, split screen and the browser's window. */
export const useLayoutDimensions = screenMetrics.useWindow;

/** Whether there is room for a sidebar beside the content: a large phone on its side counts. */
export const useIsTablet = () => isTabletWide(useLayoutDimensions().width);

export const useIsLandscape = () => isLandscape(useLayoutDimensions());

/** The height of a screen's header below the status bar. */
export const useHeaderHeight = () => getHeaderHeight(useIsLandscape(), useIsTablet() ? 'tablet' : 'phone');
