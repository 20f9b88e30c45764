/** Mirrored, not turned: the scroll bar stays at the right. */
export const upsideDown = { transform: [{ scaleY: -1 }] } as const;
