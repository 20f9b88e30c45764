import { screenMetrics } from '@/platform/screen/screenMetrics';
import type { Size } from '@/platform/screen/screenMetrics.types';
import {
    calculateDeviceDimensions,
    calculateHeaderHeight,
    type DeviceType,
    determineDeviceType,
} from '@/utils/deviceClass';

/** The browser measures as the phone does. */
const PLATFORM = 'android';

const typeOf = ({ width, height }: Size) =>
    determineDeviceType(calculateDeviceDimensions(width, height).diagonalInches, PLATFORM);

/** By the whole screen, whatever part of it the app has. */
export const getDeviceType = (): DeviceType => typeOf(screenMetrics.screen());

/** By the app's window: a tablet that is split in two counts as two phones. */
export const useDeviceType = (): DeviceType => typeOf(screenMetrics.useWindow());

export const getHeaderHeight = (isLandscape: boolean, deviceType: DeviceType): number =>
    calculateHeaderHeight(PLATFORM, isLandscape, false, deviceType);

/** Desktop windows would have headers and content widths of their own. */
export const isRunningOnMac = (): boolean => false;

/** The glass is drawn by the app, and gives way under the finger by itself: the system has none to ask. */
export const getNativeGlassInteractivity = (_requested?: boolean): boolean => false;
