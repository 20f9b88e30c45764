import { PixelRatio } from 'react-native';

/**
 * The height of a window over a text that scrolls in it. It has room for whole lines in `most` points, and for half a
 * line more: if no line were cut, a long text would look as if it ended there.
 */
export function halfLineWindow(most: number, lineHeight: number): number {
    const line = lineHeight * PixelRatio.getFontScale();
    return (Math.max(1, Math.floor(most / line)) + 0.5) * line;
}
