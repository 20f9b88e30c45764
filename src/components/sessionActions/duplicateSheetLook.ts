import type { Size } from '@/platform/screen/screenMetrics.types';

/** The sheet's measures in a window of the given size. */
export function getDuplicateSheetFrame({ width, height }: Size): { width: number; maxHeight: number } {
    return {
        width: Math.max(0, Math.min(560, Math.floor(width) - 32)),
        maxHeight: Math.round(Math.floor(height) * 0.85),
    };
}
