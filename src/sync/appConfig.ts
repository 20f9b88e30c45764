import { appManifest } from '@/platform/app/appManifest';
import { fieldsOf, isFields } from '@/utils/values/fields';

/** What the build decides about the app, under `extra.app` of its configuration. */
interface AppConfig {
    /** Whether console output is on for users who have not turned it on themselves. */
    consoleLoggingDefault?: boolean;
    [key: string]: unknown;
}

/** Never fails. The configuration of the running code wins over the manifest that was installed with the app. */
export function loadAppConfig(): AppConfig {
    const config = { ...readSource('native manifest', appManifest.native) };
    Object.assign(config, readSource('build configuration', appManifest.configuration));
    console.log('[AppConfig]', JSON.stringify(config, null, 2));
    return config;
}

function readSource(name: string, read: () => unknown): Record<string, unknown> {
    try {
        const manifest = read();
        const { extra } = fieldsOf(typeof manifest === 'string' ? JSON.parse(manifest) : manifest);
        const { app } = fieldsOf(extra);
        if (!isFields(app)) return {};
        console.log(`[AppConfig] Keys of the ${name}:`, Object.keys(app).join(', '));
        return app;
    } catch (error) {
        console.warn(`[AppConfig] No ${name}:`, error);
        return {};
    }
}
