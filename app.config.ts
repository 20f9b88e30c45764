// Read as it stands by the build tools, without a compiler: only what plain JavaScript knows may stand here.
import { execFileSync } from 'node:child_process';
import build from './src/constants/build.json' with { type: 'json' };

// The typefaces of src/constants/Typography.ts, each with its weight and file.
const typefaces = [
    ['IBMPlexSans-Regular', 400, 'ibm-plex-sans/400Regular/IBMPlexSans_400Regular.ttf'],
    ['IBMPlexSans-Italic', 400, 'ibm-plex-sans/400Regular_Italic/IBMPlexSans_400Regular_Italic.ttf'],
    ['IBMPlexSans-SemiBold', 600, 'ibm-plex-sans/600SemiBold/IBMPlexSans_600SemiBold.ttf'],
    ['IBMPlexMono-Regular', 400, 'ibm-plex-mono/400Regular/IBMPlexMono_400Regular.ttf'],
    ['IBMPlexMono-Italic', 400, 'ibm-plex-mono/400Regular_Italic/IBMPlexMono_400Regular_Italic.ttf'],
    ['IBMPlexMono-SemiBold', 600, 'ibm-plex-mono/600SemiBold/IBMPlexMono_600SemiBold.ttf'],
    ['BricolageGrotesque-Bold', 700, 'bricolage-grotesque/700Bold/BricolageGrotesque_700Bold.ttf'],
    ['SpaceMono', 400, 'space-mono/400Regular/SpaceMono_400Regular.ttf'],
];

/** What the app is built from. Sources that came without their history do not tell. */
function lastCommit() {
    try {
        const told = execFileSync('git', ['log', '-1', '--format=%H %cI'], { encoding: 'utf8', stdio: 'pipe' });
        const [buildCommitSha, buildCommitTimestamp] = told.trim().split(' ');
        return { buildCommitSha, buildCommitTimestamp };
    } catch {
        return {};
    }
}

// Phones and stores take an update only under a higher number.
const [major = 0, minor = 0, patch = 0] = build.version.split('.').map((part) => Number.parseInt(part, 10));

// Without these two the app works, but gets no push notifications.
const projectId = process.env.OMBRIX_PUSH_PROJECT_ID || build.pushProjectId;
const googleServicesFile = process.env.OMBRIX_GOOGLE_SERVICES_FILE || build.googleServicesFile;

/** @type {import('expo/config').ExpoConfig} */
export default {
    name: build.name,
    slug: build.slug,
    version: build.version,
    runtimeVersion: build.runtimeVersion,
    scheme: build.scheme,
    platforms: ['android', 'web'],
    orientation: 'default',
    userInterfaceStyle: 'automatic',
    icon: './assets/icon.png',
    android: {
        package: build.androidPackage,
        versionCode: major * 1_000_000 + minor * 1_000 + patch,
        ...(googleServicesFile && { googleServicesFile }),
        // The keys never leave the phone: a backup would bring the rest of an account to another one without them.
        allowBackup: false,
        adaptiveIcon: {
            foregroundImage: './assets/icon-foreground.png',
            backgroundColor: '#18171C',
        },
        // Libraries ask for these. The app draws over no other, leaves "do not disturb" alone, has nothing to do when
        // the phone starts, and keeps its files to itself.
        blockedPermissions: [
            'android.permission.READ_EXTERNAL_STORAGE',
            'android.permission.WRITE_EXTERNAL_STORAGE',
            'android.permission.SYSTEM_ALERT_WINDOW',
            'android.permission.ACCESS_NOTIFICATION_POLICY',
            'android.permission.RECEIVE_BOOT_COMPLETED',
        ],
    },
    web: { bundler: 'metro', output: 'single', favicon: './assets/favicon.png' },
    plugins: [
        ['expo-router', { root: 'src/routes', sitemap: false }],
        // A relay of one's own at home often has no certificate; what matters is sealed before it leaves the phone.
        ['expo-build-properties', { android: { usesCleartextTraffic: true } }],
        ['expo-splash-screen', { image: './assets/splash.png', imageWidth: 180, backgroundColor: '#18171C' }],
        // Built into the app: a family that is only registered while it runs has no bold on Android, where the system's own
        // typeface would stand in for it.
        [
            'expo-font',
            {
                android: {
                    fonts: typefaces.map(([fontFamily, weight, file]) => ({
                        fontFamily,
                        fontDefinitions: [{ path: `node_modules/@expo-google-fonts/${file}`, weight }],
                    })),
                },
            },
        ],
        // Asks for the microphone. Nothing plays in the background, so it needs no service.
        ['expo-audio', { recordAudioAndroid: true, enableBackgroundPlayback: false }],
        ['expo-camera', { recordAudioAndroid: false }],
        // A push that names no channel comes in this one, which "createNotificationChannels" makes.
        ['expo-notifications', { icon: './assets/notification-icon.png', defaultChannel: 'default' }],
        ['react-native-notify-kit', { android: { foregroundService: { types: ['dataSync'] } } }],
        './scripts/phoneManifest.cjs',
    ],
    experiments: { typedRoutes: true, reactCompiler: true },
    extra: {
        app: { consoleLoggingDefault: build.consoleLoggingDefault, ...lastCommit() },
        ...(projectId && { eas: { projectId } }),
    },
};
