/** A phone needs none of it. */
export function mendStyles(): void {}
