import type { Size } from '@/platform/screen/screenMetrics.types';
import { characterBoundary } from '@/utils/strings/characterBoundary';

/** The sheet's measures in a window of the given size. */
export function getDuplicateSheetFrame({ width, height }: Size): { width: number; maxHeight: number } {
    return {
        width: Math.max(0, Math.min(560, Math.floor(width) - 32)),
        maxHeight: Math.round(Math.floor(height) * 0.85),
    };
}

const LONGEST_PREVIEW = 140;

/** The beginning of a message as running text. */
export function previewOf(message: string): string {
    const text = message.replace(/\s+/g, ' ').trim();
    if (text.length <= LONGEST_PREVIEW) return text;
    return `${text.slice(0, characterBoundary(text, LONGEST_PREVIEW))}…`;
}
