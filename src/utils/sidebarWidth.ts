/** The width of every column that stands beside a screen: three tenths of the window, within bounds. */
export function sidebarWidth(windowWidth: number): number {
    return Math.min(360, Math.max(250, Math.floor(windowWidth * 0.3)));
}
