import { screenMetrics } from '@/platform/screen/screenMetrics';
import type { Size } from '@/platform/screen/screenMetrics.types';
import {
    calculateDeviceDimensions,
    calculateHeaderHeight,
    type DeviceType,
    determineDeviceType,
} from '@/utils/deviceClass';

/** In a browser the phone's measures hold too. */
const PLATFORM = 'android';

const typeOf = ({ width, height }: Size) =>
    determineDeviceType(calculateDeviceDimensions(width, height).diagonalInches, PLATFORM);

/** Judges by the whole screen, whatever part of it the app has. */
export const getDeviceType = (): DeviceType => typeOf(screenMetrics.screen());

/** Judges by the app's window: a tablet that is split in two counts as two phones. */
export const useDeviceType = (): DeviceType => typeOf(screenMetrics.useWindow());

export const getHeaderHeight = (isLandscape: boolean, deviceType: DeviceType): number =>
    calculateHeaderHeight(PLATFORM, isLandscape, false, deviceType);

/** Always false: the app has no desktop version, whose headers and content would have widths of their own. */
export const isRunningOnMac = (): boolean => false;

/**
 * Always false: Android has no glass of its own that could react to a finger. The app draws its glass itself, and lets
 * it grow under the finger.
 */
export const getNativeGlassInteractivity = (_requested?: boolean): boolean => false;
