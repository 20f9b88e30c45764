import values from './build.json';

/**
 * Who this app is and where its services are: `build.json` holds the values, the app and its build read them.
 * A build for another relay sets EXPO_PUBLIC_OMBRIX_SERVER_URL.
 */
export const build = {
    ...values,
    serverUrl: process.env.EXPO_PUBLIC_OMBRIX_SERVER_URL || values.serverUrl,
};
