// Read as it stands by the build tools, without a compiler: only what plain JavaScript knows may stand here.
import build from './src/constants/build.json' with { type: 'json' };

/** @type {import('expo/config').ExpoConfig} */
export default {
    name: build.name,
    slug: build.slug,
    version: build.version,
    scheme: build.scheme,
    platforms: ['android', 'web'],
    orientation: 'default',
    userInterfaceStyle: 'automatic',
    icon: './assets/icon.png',
    android: {
        package: build.androidPackage,
        versionCode: 1,
        adaptiveIcon: {
            foregroundImage: './assets/icon-foreground.png',
            backgroundColor: '#18171C',
        },
    },
    web: { bundler: 'metro', output: 'single', favicon: './assets/favicon.png' },
    plugins: [['expo-router', { root: 'src/routes' }]],
    experiments: { typedRoutes: true, reactCompiler: true },
    extra: { app: { consoleLoggingDefault: build.consoleLoggingDefault } },
};
