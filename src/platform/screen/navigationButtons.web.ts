import type { SetNavigationButtons } from './navigationButtons.types';

/** A browser has no such buttons. */
export const setNavigationButtons: SetNavigationButtons = () => {};
