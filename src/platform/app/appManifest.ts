/*
 * Looks both manifests up anew at each call; without the native module, `native` returns
 * undefined.
 */
import { requireOptionalNativeModule } from 'expo';
import Constants from 'expo-constants';
import type { AppManifest } from './appManifest.types';

export const appManifest: AppManifest = {
    native: () => requireOptionalNativeModule<{ manifest?: unknown }>('ExponentConstants')?.manifest,
    configuration: () => Constants.expoConfig,
};
