// What each room of src/ may import, besides itself. A file belongs to the longest name that fits its path; a folder
// that is not named here is shut in both directions.

/** The rooms of sync/, from the bottom up: each may import those before it. */
const syncOrder = [
    'records',
    'outgoing',
    'appConfig',
    'changelog',
    'track',
    'userAlert',
    'transcript',
    'agents',
    'storage/settings',
    'sessions',
    'engineAccess',
    'storage',
    'relay',
    'consoleLogging',
    'ops',
    'machines',
    'files',
    'suggestions',
    'newSession',
    'voice',
    'engine',
    'sync',
].map((name) => `sync/${name}`);

const base = ['constants', 'utils', 'log'];
const data = [...base, 'platform', 'wire', 'encryption'];
const logic = [...data, 'text', 'diff', ...syncOrder, 'auth'];
const views = [...logic, 'hooks', 'modal', 'components/kit', 'components'];
const routes = ['constants', 'text', 'hooks', 'modal', 'components/kit', 'components'];

export const doors = {
    constants: [],
    wire: ['constants', 'utils'],
    utils: ['constants'],
    log: ['constants', 'utils'],
    platform: base,
    diff: [...base, 'platform'],
    encryption: data,
    text: [...base, 'platform', 'sync/storage/persistence'],
    ...Object.fromEntries(syncOrder.map((room, at) => [room, [...data, 'text', 'diff', ...syncOrder.slice(0, at)]])),
    auth: [...data, ...syncOrder],
    hooks: [...logic, 'modal'],
    modal: [...base, 'platform', 'text', 'components/kit'],
    'components/kit': [...logic, 'hooks', 'modal'],
    components: views,
    routes,
    'routes/_layout': [...views, 'routes'],
    entry: views,
};

/** Packages that only some rooms may import. */
export const packageDoors = [
    {
        name: /^(expo-(?!(router|blur|image|linear-gradient)(\/|$))|react-native-(mmkv|libsodium|notify-kit)|libsodium)/,
        rooms: ['platform'],
        why: 'phone facilities belong in src/platform/',
    },
    {
        name: /^react-native($|[-/])/,
        rooms: ['platform', 'hooks', 'modal', 'components/kit', 'components', 'routes', 'routes/_layout', 'entry'],
        why: 'this room draws nothing and runs without a phone',
    },
    {
        name: /^react$/,
        rooms: [
            ...['platform', 'sync/storage', 'auth', 'hooks', 'modal'],
            ...['components/kit', 'components', 'routes', 'routes/_layout'],
        ],
        why: 'this room is plain TypeScript',
    },
];
