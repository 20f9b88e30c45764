/** Android's baseline density. */
const POINTS_PER_INCH = 160;
const TABLET_DIAGONAL_INCHES = 9;

export type DeviceType = 'phone' | 'tablet';
type DevicePlatform = 'android' | 'ios' | 'web';

export function calculateDeviceDimensions(widthPoints: number, heightPoints: number, pointsPerInch = POINTS_PER_INCH) {
    const widthInches = widthPoints / pointsPerInch;
    const heightInches = heightPoints / pointsPerInch;
    return { widthInches, heightInches, diagonalInches: Math.hypot(widthInches, heightInches) };
}

/**
 * The kind of hardware, which never changes. It only sets how wide content may grow. Whether there is room for the
 * tablet layout is another question, see `isTabletWide`.
 */
export function determineDeviceType(
    diagonalInches: number,
    platform: DevicePlatform,
    isPad = false,
    tabletThresholdInches = TABLET_DIAGONAL_INCHES,
): DeviceType {
    const isTablet =
        platform === 'ios' && isPad ? diagonalInches > TABLET_DIAGONAL_INCHES : diagonalInches >= tabletThresholdInches;
    return isTablet ? 'tablet' : 'phone';
}

/** The height of the header's row of content, without the inset above it. */
export function calculateHeaderHeight(
    platform: DevicePlatform,
    isLandscape: boolean,
    isPad: boolean,
    deviceType: DeviceType,
    isMacCatalyst = false,
): number {
    if (platform === 'web' || isMacCatalyst) return 56;
    if (platform === 'ios') return isPad ? 50 : 44;
    return deviceType === 'phone' && isLandscape ? 48 : 64;
}

/** Whether the layout has room for a sidebar beside the content. It follows rotation and split screen. */
export const isTabletWide = (width: number) => width >= 768;

/** A square window counts as upright. */
export const isLandscape = ({ width, height }: { width: number; height: number }) => width > height;
