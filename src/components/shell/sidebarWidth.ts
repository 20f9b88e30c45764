const NARROWEST = 250;
const WIDEST = 360;

/** Three tenths of the window, within bounds. */
export const sidebarWidth = (layoutWidth: number): number =>
    Math.min(WIDEST, Math.max(NARROWEST, Math.floor(0.3 * layoutWidth)));
