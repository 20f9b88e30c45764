export interface ScrollMetrics {
    /** How far the person has scrolled away from the newest end. */
    offsetY: number;
    contentHeight: number;
    viewportHeight: number;
}

const leftAbove = ({ offsetY, contentHeight, viewportHeight }: ScrollMetrics) =>
    contentHeight - viewportHeight - offsetY;

/** Whether less than a screen is left up to the oldest end. */
export function isNearOldestEnd(metrics: ScrollMetrics): boolean {
    const { contentHeight, viewportHeight } = metrics;
    return viewportHeight > 0 && contentHeight > 0 && leftAbove(metrics) < viewportHeight;
}

export function liesUnderHeader(metrics: ScrollMetrics, headerHeight: number, topInset: number): boolean {
    return headerHeight > 0 && metrics.viewportHeight > 0 && Math.max(0, leftAbove(metrics)) + headerHeight > topInset;
}

/** There are two thresholds, so that the dock does not flicker under a resting finger. */
export function showsDock(offsetY: number, wasShown: boolean): boolean {
    return offsetY <= (wasShown ? 48 : 16);
}

export function showsScrollButton(offsetY: number): boolean {
    return offsetY > 300;
}
