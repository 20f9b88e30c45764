import type { Size } from '@/platform/screen/screenMetrics.types';

/** In the coordinates of the window. */
export interface CopyMenuAnchor extends Size {
    x: number;
    y: number;
}

export const COPY_MENU = { width: 152, height: 44 } as const;

const GAP = 8;
const MARGIN = 12;

/** Above the message, right edges in line; below it where there is no room above. */
export function placeCopyMenu(anchor: CopyMenuAnchor, window: Size): { top: number; left: number } {
    const above = anchor.y - COPY_MENU.height - GAP;
    const below = Math.min(anchor.y + anchor.height + GAP, window.height - COPY_MENU.height - MARGIN);
    const right = Math.min(window.width - MARGIN, anchor.x + anchor.width);
    return { top: above >= MARGIN ? above : below, left: Math.max(MARGIN, right - COPY_MENU.width) };
}
