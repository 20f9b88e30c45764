/** Keeps the screen from dimming and locking until the returned function is called. Several may hold it at a time. */
export type KeepAwake = () => () => void;
