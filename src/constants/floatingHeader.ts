/**
 * Measures of a header that floats over the content. Android has a flat bar instead, and shares only these measures
 * with the header of glass, which has a pill for the title, round controls, and a scrim under them.
 */

/**
 * The height below the top inset that a screen keeps free when its header lies over the content. Any gap is added to
 * it.
 */
export const MOBILE_GLASS_HEADER_HEIGHT = 52;

export const MOBILE_GLASS_CONTROL_SIZE = 44;
export const MOBILE_GLASS_CONTROL_RADIUS = 22;
export const MOBILE_TITLE_PILL_GAP = 14;

export const MOBILE_HEADER_EDGE_RAMP_POINTS = 36;
export const MOBILE_STRONG_HEADER_SCRIM_RESTING_OPACITY = 0.8;
export const MOBILE_STRONG_HEADER_SCRIM_UNDERLAP_OPACITY = 0.96;
export const MOBILE_HOME_SCRIM_OVERLAY_OPACITY = 1;
