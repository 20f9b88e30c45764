import { angularShapes } from './angularShapes';
import { gradients } from './gradients';
import { organicShapes } from './organicShapes';
import { quarteredShapes } from './quarteredShapes';

/** Positions are fixed for good: a shape that moved would give people and sessions another face. */
const shapes = [...organicShapes, ...quarteredShapes, ...angularShapes];
const drawnShapes: (string | undefined)[] = [];

const colorPairs = [
    { tint: '#FFA617', background: '#0056B3' },
    { tint: '#59C9DF', background: '#DC2626' },
    { tint: '#C678FF', background: '#16A34A' },
    { tint: '#FF79D7', background: '#047857' },
    { tint: '#FFD800', background: '#4C1D95' },
    { tint: '#84E600', background: '#C026D3' },
] as const;
const monochromePair = { tint: '#999999', background: '#F0F0F0' } as const;

/** A number from 0 to 2³¹, the same on every device. It is computed from UTF-16 units, in 32 bits. */
export function hashCode(text: string): number {
    let hash = 0;
    for (let index = 0; index < text.length; index++) {
        hash = ((hash << 5) - hash + text.charCodeAt(index)) | 0;
    }
    return Math.abs(hash);
}

export const pickShape = (id: string): number => hashCode(id) % shapes.length;
export const pickGradient = (id: string): number => hashCode(id) % gradients.length;
export const pickColorPair = (id: string, monochrome: boolean) =>
    monochrome ? monochromePair : colorPairs[hashCode(`${id}color`) % colorPairs.length]!;

/** SVG path data in a square of 100 by 100; what overlaps is cut out. Drawn when first asked for, then kept. */
export function shapePath(position: number): string {
    drawnShapes[position] ??= shapes[position]!();
    return drawnShapes[position];
}
