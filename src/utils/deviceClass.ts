/** Android's baseline density. */
const POINTS_PER_INCH = 160;
const TABLET_DIAGONAL_INCHES = 9;

export type DeviceType = 'phone' | 'tablet';

export function calculateDeviceDimensions(widthPoints: number, heightPoints: number, pointsPerInch = POINTS_PER_INCH) {
    const widthInches = widthPoints / pointsPerInch;
    const heightInches = heightPoints / pointsPerInch;
    return { widthInches, heightInches, diagonalInches: Math.hypot(widthInches, heightInches) };
}

/**
 * What the hardware is, for good: it only sets how wide content may grow. Whether there is room for the tablet layout
 * is another question, see `isTabletWide`.
 */
export function determineDeviceType(diagonalInches: number): DeviceType {
    return diagonalInches >= TABLET_DIAGONAL_INCHES ? 'tablet' : 'phone';
}

/** Whether the layout has room for a sidebar beside the content. It follows rotation and split screen. */
export const isTabletWide = (width: number) => width >= 768;

/** A square is upright. */
export const isLandscape = ({ width, height }: { width: number; height: number }) => width > height;

/** The height of the header's row of content, without the inset above it. */
export function calculateHeaderHeight(size: { width: number; height: number }): number {
    return isLandscape(size) && !isTabletWide(size.width) ? 48 : 64;
}
