/*
 * Puts the browser's libsodium build behind the shared wrapper.
 */
import library from 'libsodium-wrappers';
import { createSodium } from './sodiumLibrary';

export const sodium = createSodium(library);
