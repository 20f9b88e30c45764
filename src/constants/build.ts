/**
 * Who this app is and where its services are. `app.config.ts` and the app itself read it from here.
 * A build for another relay sets EXPO_PUBLIC_OMBRIX_SERVER_URL.
 */
export const build = {
    name: 'Ombrix',
    slug: 'ombrix',
    version: '0.1.0',
    /** Scheme of the links that pair computers and devices. */
    scheme: 'jorvi',
    androidPackage: 'app.ombrix.android',
    serverUrl: process.env.EXPO_PUBLIC_OMBRIX_SERVER_URL || 'https://relay.ombrix.example',
    /** Whether the app writes "log", "info" and "debug" lines to its console unless a device says otherwise. */
    consoleLoggingDefault: false,
    websiteUrl: 'https://ombrix.example',
    webAppUrl: 'https://app.ombrix.example',
    documentationUrl: 'https://ombrix.example/docs',
    privacyUrl: 'https://ombrix.example/privacy',
    termsUrl: 'https://ombrix.example/terms',
    issuesUrl: 'https://ombrix.example/issues',
    storeUrl: 'market://details?id=app.ombrix.android',
    /** What a person types on a computer to install the command line. */
    installCommand: 'npm install -g ombrix',
    supportEmail: 'help@ombrix.example',
    communityHandle: '@ombrix',
} as const;
