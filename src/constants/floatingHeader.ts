/** What a screen that lays its header over the content keeps free below the top inset, before a gap of its own. */
export const MOBILE_GLASS_HEADER_HEIGHT = 52;
