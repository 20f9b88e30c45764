/*
 * Gives null for the native manifest and builds the configuration from the build constants.
 */
import { build } from '@/constants/build';
import type { AppManifest } from './appManifest.types';

export const appManifest: AppManifest = {
    native: () => null,
    configuration: () => ({ extra: { app: { consoleLoggingDefault: build.consoleLoggingDefault } } }),
};
