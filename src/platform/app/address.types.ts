/**
 * Changes the address that the browser shows for the screen in front, without telling the router, so that loading the
 * page again opens what is shown now. Returns a function that restores the router's address: call it before another
 * screen opens.
 */
export type ShowAddress = (path: string) => () => void;
