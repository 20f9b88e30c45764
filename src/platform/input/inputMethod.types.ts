/**
 * From now on views hear only of keys that are the person's own, and of none by which an input method writes a Japanese
 * or Chinese word. So nobody who takes a key as a command has to ask whose it is.
 */
export type KeepInputMethodKeys = () => void;
