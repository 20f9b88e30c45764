/** How far a halo reaches beyond its card, and over which radius its glow fades. */
export const haloGeometry = (expansion: number) => ({ reach: expansion * 2.5, glow: expansion * 1.35 });
