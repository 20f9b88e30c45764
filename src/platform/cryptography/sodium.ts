/*
 * Puts the phone's native libsodium behind the shared wrapper.
 */
import * as library from 'react-native-libsodium';
import { createSodium } from './sodiumLibrary';

export const sodium = createSodium(library);
