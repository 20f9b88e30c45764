import type { KeepInputMethodKeys } from './inputMethod.types';

/** A phone's input method keeps its keys to itself. */
export const keepInputMethodKeys: KeepInputMethodKeys = () => {};
