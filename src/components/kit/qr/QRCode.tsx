/*
 * Draws a text as a QR code in SVG. The encoder's matrix is turned into one path for the ordinary
 * modules and nine squares for the finder patterns, all placed in points within a box of `size`.
 */
import { View } from 'react-native';
import Svg, { Path, Rect } from 'react-native-svg';
import { createQRMatrix, type ErrorCorrectionLevel } from './qrMatrix';
import { finderSquares, moduleOutlines, moduleSide } from './qrShapes';

interface QRCodeProps {
    data: string;
    /** Side in points, with the quiet zone. */
    size?: number;
    /**
     * A higher level may need more modules for the same text, which makes each one smaller at the
     * same `size`.
     */
    errorCorrectionLevel?: ErrorCorrectionLevel;
    foregroundColor?: string;
    /**
     * Also paints the light square inside each finder pattern, so it must be opaque: otherwise the
     * dark square beneath would show through.
     */
    backgroundColor?: string;
}

/** A code for another device's camera. It keeps its colours in every theme: many readers want dark on light. */
export function QRCode({
    data,
    size = 200,
    errorCorrectionLevel = 'medium',
    foregroundColor = '#000000',
    backgroundColor = '#FFFFFF',
}: QRCodeProps) {
    const matrix = createQRMatrix(data, errorCorrectionLevel);
    // The order is the layering: each finder pattern is a dark square, a lighter one on it and a
    // dark one on top. The box's corner radius is one module, which stays within the quiet zone of
    // two.
    return (
        <View style={{ width: size, height: size, borderRadius: moduleSide(matrix, size), overflow: 'hidden' }}>
            <Svg width={size} height={size} viewBox={`0 0 ${size} ${size}`}>
                <Rect width={size} height={size} fill={backgroundColor} />
                <Path d={moduleOutlines(matrix, size)} fill={foregroundColor} />
                {finderSquares(matrix, size).map(({ x, y, side, radius, isDark }) => (
                    <Rect
                        key={`${x} ${y}`}
                        x={x}
                        y={y}
                        width={side}
                        height={side}
                        rx={radius}
                        fill={isDark ? foregroundColor : backgroundColor}
                    />
                ))}
            </Svg>
        </View>
    );
}
