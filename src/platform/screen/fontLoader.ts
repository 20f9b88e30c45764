/*
 * Loads letters and icons in one call, where an icon file wins a shared name.
 */
import { loadAsync } from 'expo-font';
import type { RegisterFonts } from './fontLoader.types';

export const registerFonts: RegisterFonts = (letters, icons) => loadAsync({ ...letters, ...icons });
