/** Signs that turn the direction of a text: what follows them reads as something else than it is. */
const TURNING = /[\u202A-\u202E\u2066-\u2069]/g;

/** For whatever somebody decides by. Each sign becomes one visible mark, so that colours and emphasis keep their places. */
export const markTurningSigns = (text: string): string => text.replace(TURNING, '\uFFFD');
