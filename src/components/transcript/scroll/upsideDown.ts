/** Turned, not mirrored: on some phones a mirrored scroll view holds up the screen reader until the app hangs. */
export const upsideDown = { transform: [{ rotate: '180deg' }] } as const;
