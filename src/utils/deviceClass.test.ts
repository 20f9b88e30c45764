import { expect, it } from 'vitest';
import {
    calculateDeviceDimensions,
    calculateHeaderHeight,
    determineDeviceType,
    isLandscape,
    isTabletWide,
} from './deviceClass';

it('tells a tablet by its diagonal', () => {
    const type = (width: number, height: number) =>
        determineDeviceType(calculateDeviceDimensions(width, height).diagonalInches, 'android');
    expect(type(864, 1152)).toBe('tablet');
    expect(type(800, 1280)).toBe('tablet');
    expect(type(600, 960)).toBe('phone');
});

it.each([
    // width, height, header, room for a sidebar
    [412, 915, 64, false],
    [915, 412, 64, true],
    [640, 360, 48, false],
    [767, 400, 48, false],
    [768, 400, 64, true],
    [800, 800, 64, true],
])('lays out %i × %i', (width, height, header, wide) => {
    const type = isTabletWide(width) ? 'tablet' : 'phone';
    expect(calculateHeaderHeight('android', isLandscape({ width, height }), false, type)).toBe(header);
    expect(isTabletWide(width)).toBe(wide);
});
