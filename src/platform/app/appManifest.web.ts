import { build } from '@/constants/build';
import type { AppManifest } from './appManifest.types';

/** The bundler writes the app's configuration in here. Node has none. */
const bundled = process.env.APP_MANIFEST;

export const appManifest: AppManifest = {
    native: () => null,
    configuration: () =>
        bundled ? JSON.parse(bundled) : { extra: { app: { consoleLoggingDefault: build.consoleLoggingDefault } } },
};
