/**
 * Shows another address than the router's for the screen in front, for a browser that loads the page again. Returns the
 * way back, to be taken before another screen comes.
 */
export type ShowAddress = (path: string) => () => void;
