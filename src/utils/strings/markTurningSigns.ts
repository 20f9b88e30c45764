/**
 * Signs that turn the direction of a text, so that what follows them reads as something else than it is, and letters that
 * no typeface draws though an agent reads them. The latter also end the flags of England, Scotland and Wales.
 */
const DECEIVING = /[\u202A-\u202E\u2066-\u2069]|\uDB40[\uDC00-\uDC7F]/g;

/** For whatever somebody decides by. Each unit becomes one visible mark, so that colours and emphasis keep their places. */
export const markTurningSigns = (text: string): string =>
    text.replace(DECEIVING, (sign) => '\uFFFD'.repeat(sign.length));
