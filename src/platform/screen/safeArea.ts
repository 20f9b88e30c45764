/*
 * Passes on the library's hook unchanged, so it needs that library's provider above it.
 */
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import type { UseSafeArea } from './safeArea.types';

export const useSafeArea: UseSafeArea = useSafeAreaInsets;
