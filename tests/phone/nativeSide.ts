/*
 * Builds the native half of the phone that the app's program talks to. `playNativeSide` creates
 * the players for keyboard, views, gestures, animations, themes and network, wires them together,
 * and puts modules and functions on the program's global object. It has to run before the program,
 * which looks these up and registers its own callable modules in return. After that, `startApp`,
 * `emit` and `openLink` call into the app through those registered modules. What the app does to
 * the outside, such as recording, copying or opening an address, is collected in lists that a test
 * can read.
 */
import { playAes, playSodium, type ToPhone } from './cryptography';
import { type PlayedGestures, playGestures } from './gestures';
import { type PlayedKeyboard, playKeyboard } from './keyboard';
import { playNetwork } from './network';
import { type PlayedThemes, playThemes } from './themes';
import { type PlayedViews, playViews, type ViewNode } from './views';
import { type PlayedAnimations, playWorklets } from './worklets';

type Members = Record<string, unknown>;

export interface PhoneState {
    /** What the phone's key store holds. */
    secrets?: Record<string, string>;
    /** The link that opens the app. */
    link?: string;
    /** The relay that the phone was told to use, and can reach. */
    relayUrl?: string;
    /** How far below the screen's top the app's window begins, in points: the lower half of a split screen. */
    windowTop?: number;
    /** Native modules that a test plays itself, by name. */
    expoModules?: Record<string, object>;
    /** What the build wrote into the app about itself. */
    manifest: string;
    /** Called when the app has thrown an error that nothing has caught. */
    onCrash: (error: unknown) => void;
}

export interface NativeSide extends PlayedViews, PlayedKeyboard, PlayedGestures, PlayedAnimations, PlayedThemes {
    startApp(): void;
    /** Android destroys the activity, and the process with the app's code lives on. */
    endActivity(): void;
    /** Another app, or a notification of the system, opens a link of this one. */
    openLink(url: string): void;
    /** Any other event of a native module. */
    emit(name: string, event: object): void;
    /**
     * Cuts the web sockets that are open. Timers of the app run on, so `close` of the phone stops
     * those first.
     */
    disconnect(): void;
    /** The options of each recording that was begun. */
    recordings: object[];
    /** The addresses that other apps were asked to open. */
    openedAddresses: string[];
    /** What the app has copied, oldest first. */
    copied: string[];
}

// What the native side calls in the app.
interface AppRegistry {
    runApplication(name: string, options: object): void;
}
interface DeviceEvents {
    emit(name: string, event: object): void;
}

/**
 * Stands in for a native module or class. A member that is not given is a function that does nothing, or resolves to
 * null.
 */
function played(given: object = {}): object {
    // The proxy writes into the given object itself. What it makes up for a missing member depends
    // on the name: `loadAsync` and `getLastThing` give a promise of null, `load` gives undefined.
    const members = given as Members;
    return new Proxy(members, {
        // The app may ask with `in` whether a member exists, and hears yes for one that has not
        // been made up yet.
        has: () => true,
        get: (_, name) => {
            // A made-up `then` would turn the module into a promise that never settles as soon as
            // someone awaits it, and a made-up `toJSON` would spoil `JSON.stringify`. Both stay
            // undefined unless given.
            if (name in members || typeof name === 'symbol' || name === 'then' || name === 'toJSON') {
                return members[name as string];
            }
            if (name === 'getConstants') return () => ({});
            // A name that begins with a capital is a class.
            if (/^[A-Z]/.test(name)) members[name] = class extends SharedObject {};
            else
                members[name] = () => (/Async$|^get(Last|Registration)/.test(name) ? Promise.resolve(null) : undefined);
            // The made-up member was stored, so asking twice gives the same function or class, and
            // comparisons and `instanceof` hold.
            return members[name];
        },
    });
}

/**
 * Listeners added here are not kept and hear nothing. Events reach the app through `emit`, by way
 * of its own device emitter.
 */
class EventEmitter {
    addListener(): { remove(): void } {
        return { remove: () => {} };
    }
    removeListener(): void {}
    removeAllListeners(): void {}
}
class SharedObject extends EventEmitter {
    release(): void {}
}
class NativeModule extends EventEmitter {}

/**
 * Sizes are physical pixels. Divided by the scale they give a window of about 393 by 851 points,
 * which is what `frame` holds.
 */
const screen = { width: 1080, height: 2340, scale: 2.75, fontScale: 1, densityDpi: 440 };
const frame = { x: 0, y: 0, width: screen.width / screen.scale, height: screen.height / screen.scale };
const BARS = { top: 24, right: 0, bottom: 24, left: 0 };

/** Puts on the global object what the phone puts there before it runs the app. */
export function playNativeSide(host: Members, phone: PhoneState): NativeSide {
    // Only a window that begins at the top of the screen has the status bar over it.
    const safeArea = { insets: { ...BARS, top: phone.windowTop ? 0 : BARS.top }, frame };
    // The app registers a loader under each name, and the loader runs at each call from the native
    // side. A name that is not registered gives undefined, so `emit` fails until the program has
    // registered its emitter.
    const callableModules = new Map<string, () => unknown>();
    const callable = <Module>(name: string) => callableModules.get(name)?.() as Module;
    const emit = (name: string, event: object) => callable<DeviceEvents>('RCTDeviceEventEmitter').emit(name, event);
    // The keyboard is shared out: the animated module gets `animations`, the test gets
    // `slideKeyboard`, and the views get the rest, which tells them how far a view has moved and
    // when a dialog takes the keyboard away.
    const { animations, slideKeyboard, ...keyboard } = playKeyboard(emit);
    const views = playViews(safeArea, keyboard);
    const { gestureModule, ...gestures } = playGestures();
    const { worklets, ends, ...movements } = playWorklets(phone.onCrash);
    // The themes need the views, so they come after them. With a `windowTop` of 400 the top inset
    // is 400 here but 0 in `safeArea`; without one it is 24 in both.
    const { runtime, styleSheet, ...themes } = playThemes({
        window: {
            breakpoint: 'sm',
            screen: frame,
            // This module measures the top inset from the edge of the screen.
            insets: { ...BARS, top: phone.windowTop ?? BARS.top, ime: 0 },
            fontScale: 1,
            pixelRatio: screen.scale,
            isPortrait: true,
        },
        views: views.all,
        emit,
        onCrash: phone.onCrash,
    });
    // The program runs in a context with its own `Uint8Array`. Bytes made outside would fail an
    // `instanceof` check there, so they are copied into an array of the app's own class.
    const toPhone: ToPhone = (bytes) => new (host.Uint8Array as typeof Uint8Array)(bytes);
    const network = playNetwork({ relayUrl: phone.relayUrl, toPhone, emit, SharedObject });
    const now = () => performance.now();
    const granted = async () => ({ status: 'granted', granted: true, canAskAgain: true, expires: 'never' });

    const openedAddresses: string[] = [];
    // A name that is not listed still gives a module whose members do nothing. Null is for modules
    // that the app must find absent.
    const modules: Record<string, object | null> = {
        PlatformConstants: {
            getConstants: () => ({ Version: 35, reactNativeVersion: { major: 0, minor: 85, patch: 3 } }),
        },
        DeviceInfo: {
            getConstants: () => ({ Dimensions: { windowPhysicalPixels: screen, screenPhysicalPixels: screen } }),
        },
        SourceCode: { getConstants: () => ({ scriptURL: 'assets://index.android.bundle' }) },
        AppState: { getConstants: () => ({ initialAppState: 'active' }), getCurrentAppState: () => {} },
        I18nManager: { getConstants: () => ({ isRTL: false, localeIdentifier: 'en_US' }) },
        Appearance: { getColorScheme: () => 'light' },
        IntentAndroid: {
            getInitialURL: async () => phone.link ?? null,
            // The address is only noted down, and the app hears that the opening went well.
            openURL: async (address: string) => void openedAddresses.push(address),
        },
        WebSocketModule: network.socketModule,
        NativePerformanceCxx: { now },
        NativeDOMCxx: {
            measure: views.manager.measure,
            measureInWindow: views.manager.measureInWindow,
            measureLayout: views.manager.measureLayout,
            getChildNodes: ({ children }: ViewNode) => children.map(({ handle }) => handle),
            getBoundingClientRect: views.manager.getBoundingClientRect,
        },
        NativeMicrotasksCxx: { queueMicrotask },
        NativeIdleCallbacksCxx: { requestIdleCallback: (run: (deadline: object) => void) => setImmediate(run, {}) },
        RNCSafeAreaContext: { getConstants: () => ({ initialWindowMetrics: safeArea }) },
        NativeAnimatedModule: animations,
        RNGestureHandlerModule: gestureModule,
        KeyboardController: { viewPositionInWindow: async () => ({ x: 0, y: 0 }) },
        NotifeeApiModule: { getDisplayedNotifications: async () => [], createChannel: async () => {} },
        NitroModules: {
            // The proxy appears on the global object only once the app calls `install`.
            install: () => void Object.assign(host, { NitroModulesProxy: nitro(phone, { runtime, styleSheet }) }),
        },
        WorkletsModule: { installTurboModule: () => true },
        ReanimatedModule: { installTurboModule: () => true },
        // These exist in development builds only.
        NativeUnimoduleProxy: null,
        EXDevLauncher: null,
    };
    // One disk for each phone, by address. The file classes and the recorder share it, so the app
    // can read a recording back as a file.
    const disk = new Map<string, Uint8Array>();
    const file = () =>
        class {
            constructor(readonly uri: string) {}
            validatePath(): void {}
            get exists() {
                return disk.has(this.uri);
            }
            async bytes() {
                // An address that is not on the disk reads as no bytes rather than as an error.
                // The app gets a copy, so changing it leaves the disk as it was.
                return toPhone(disk.get(this.uri)!);
            }
            write(bytes: Uint8Array): void {
                disk.set(this.uri, bytes);
            }
            delete(): void {
                disk.delete(this.uri);
            }
        };
    const recordings: object[] = [];
    const copied: string[] = [];
    class AudioRecorder extends SharedObject {
        /**
         * The number counts recordings begun so far: a recorder made at the start gets
         * `recording-0.m4a`, and one made after a first `record()` gets `recording-1.m4a`.
         */
        readonly uri = `file:///cache/recording-${recordings.length}.m4a`;
        constructor(private readonly options: object) {
            super();
        }
        async prepareToRecordAsync(): Promise<void> {}
        record(): void {
            // The list grows here and not in the constructor, so a recorder that was made or
            // prepared but not started leaves no trace.
            recordings.push(this.options);
        }
        getStatus() {
            return { metering: -20 };
        }
        async stop(): Promise<void> {
            // The file comes into being when the recording stops: 1,200 zero bytes, enough to
            // exist and to have a length.
            disk.set(this.uri, new Uint8Array(1_200));
        }
    }
    // The modules of a test are spread in last. One of the same name replaces the module here as a
    // whole; the two are not merged.
    const expoModules: Record<string, object | null> = {
        ExpoGo: null,
        ExponentConstants: { manifest: phone.manifest, executionEnvironment: 'bare' },
        ExpoDevice: { deviceName: 'Phone', modelName: 'P1', osName: 'Android', osVersion: '15', isDevice: true },
        ExpoApplication: { applicationId: 'app.played', nativeApplicationVersion: '1.0.0', nativeBuildVersion: '1' },
        ExpoUpdates: { isEnabled: false, manifestString: undefined },
        ExpoFontLoader: { getLoadedFonts: () => [], loadAsync: async () => {} },
        ExpoAsset: { downloadAsync: async (address: string) => address },
        ExpoLocalization: { getLocales: () => [{ languageCode: 'en' }], getCalendars: () => [{}] },
        ExpoCrypto: {
            getRandomValues: (bytes: Uint8Array<ArrayBuffer>) => crypto.getRandomValues(bytes),
            randomUUID: uuid,
        },
        ExpoSecureStore: {
            // Reads come straight from the state that the phone was started with. Writing through
            // the store does not alter it.
            getValueWithKeySync: (key: string) => phone.secrets?.[key] ?? null,
            getValueWithKeyAsync: async (key: string) => phone.secrets?.[key] ?? null,
            setValueWithKeySync: () => {},
        },
        ExpoClipboard: { setStringAsync: async (text: string) => copied.push(text) > 0 },
        ExpoLinking: { getLinkingURL: () => phone.link ?? null },
        ExpoNotificationsEmitter: { getLastNotificationResponse: () => null },
        ExpoNotificationPermissionsModule: { getPermissionsAsync: granted, requestPermissionsAsync: granted },
        ExpoCamera: { getCameraPermissionsAsync: granted, requestCameraPermissionsAsync: granted },
        ExpoAudio: {
            AudioRecorder,
            getRecordingPermissionsAsync: granted,
            // Whatever the answer, the system's dialog covers the app first.
            requestRecordingPermissionsAsync: () => {
                // The event goes out before the promise is made, so the app is in the background
                // while it waits for the answer. Coming back to the foreground takes another
                // event, which a test can send with `emit`.
                emit('appStateDidChange', { app_state: 'background' });
                return granted();
            },
        },
        FileSystem: {
            cacheDirectory: 'file:///cache/',
            FileSystemFile: file(),
            FileSystemDirectory: file(),
            FileSystemUploadTask: file(),
            FileSystemDownloadTask: file(),
        },
        ExpoFetchModule: network.fetchModule,
        ExpoCryptoAES: playAes(toPhone),
        ...phone.expoModules,
    };
    // Makes a module when it is first asked for and keeps it, so that the app meets the same
    // object each time. `base` becomes the prototype.
    const keep = (known: Record<string, object | null>, base?: object) => {
        const made: Record<string, object | null> = {};
        return (name: string): object | null => {
            if (!(name in made)) {
                // The given members are copied onto a new object. Without a base it inherits
                // nothing, not even from `Object`, so that `played` decides about every name that
                // was not given.
                made[name] =
                    known[name] === null ? null : played(Object.assign(Object.create(base ?? null), known[name]));
            }
            return made[name] ?? null;
        };
    };
    const moduleOf = keep(modules);
    // With this prototype `addListener` and its like are found as inherited members and return a
    // subscription that can be removed. A made-up function would return undefined.
    const expoModuleOf = keep(expoModules, NativeModule.prototype);
    // Lets the app read modules as properties. An absent module is null inside and undefined here,
    // and symbols find nothing.
    const byName = (find: (name: string) => object | null) =>
        new Proxy({}, { get: (_, name) => (typeof name === 'string' ? (find(name) ?? undefined) : undefined) });

    Object.assign(host, {
        RN$Bridgeless: true,
        // The loader is only stored. Running it now would load the app's module before the program
        // has asked for it.
        RN$registerCallableModule: (name: string, load: () => unknown) => {
            callableModules.set(name, load);
        },
        // Returning true tells the app that the error has been dealt with. One that is not fatal
        // ends here without a trace in `onCrash`.
        RN$handleException: (error: unknown, isFatal: boolean) => {
            if (isFatal) phone.onCrash(error);
            return true;
        },
        RN$LegacyInterop_UIManager_getConstants: () => ({}),
        RN$LegacyInterop_UIManager_getConstantsForViewManager: () => ({ Constants: { DrawerPosition: {} } }),
        RN$LegacyInterop_UIManager_getDefaultEventTypes: () => ({}),
        nativeLoggingHook: () => {},
        nativePerformanceNow: now,
        __turboModuleProxy: moduleOf,
        nativeModuleProxy: byName(moduleOf),
        nativeFabricUIManager: played(views.manager),
        TextEncoder,
        __RUNTIME_KIND: 1,
        __workletsModuleProxy: worklets,
        __reanimatedModuleProxy: played(ends),
        expo: {
            EventEmitter,
            SharedObject,
            SharedRef: class extends SharedObject {},
            NativeModule,
            modules: byName(expoModuleOf),
            uuidv4: uuid,
            getViewConfig: () => ({ validAttributes: { source: true }, directEventTypes: {} }),
        },
        ...playSodium(toPhone),
    });
    return {
        ...views,
        ...gestures,
        ...movements,
        ...themes,
        // Works once the program has run and registered `AppRegistry`. The root tag 1 is the one
        // that `endActivity` stops.
        startApp: () => callable<AppRegistry>('AppRegistry').runApplication('main', { rootTag: 1, fabric: true }),
        // Only the drawn surface ends. Modules, stores and timers stay, so `startApp` can follow
        // in the same process.
        endActivity: () => (host.RN$stopSurface as (rootTag: number) => void)(1),
        openLink: (url) => emit('url', { url }),
        emit,
        slideKeyboard,
        recordings,
        openedAddresses,
        copied,
        disconnect: network.close,
    };
}

/**
 * The wrapper keeps `randomUUID` bound to `crypto`, which it needs when the app calls it as a
 * member of another object.
 */
const uuid = () => crypto.randomUUID();

/** The native side of the key-value stores and of the themed styles. */
function nitro({ relayUrl }: PhoneState, { runtime, styleSheet }: Record<'runtime' | 'styleSheet', object>): object {
    // Only the store named 'installation' begins with a value, the relay's address, and only if
    // there is one. Values belong to the store object, so creating a store again under the same id
    // starts afresh.
    const store = ({ id }: { id: string }) => {
        const values = new Map<string, unknown>(id === 'installation' && relayUrl ? [['server-url', relayUrl]] : []);
        // Serves strings and numbers alike and does not convert: what was set comes back as it is.
        const get = (key: string) => values.get(key);
        return played({
            getString: get,
            getNumber: get,
            set: (key: string, value: unknown) => void values.set(key, value),
            remove: (key: string) => values.delete(key),
            getAllKeys: () => [...values.keys()],
        });
    };
    // Functions rather than objects, so that each creation gets an object of its own.
    const objects: Record<string, () => object> = {
        MMKVFactory: () => ({ createMMKV: store }),
        UnistylesRuntime: () => ({ createHybridStatusBar: () => played(), ...runtime }),
        // One physical pixel in points: 1 / 2.75, or about 0.36.
        UnistylesStyleSheet: () => ({ hairlineWidth: 1 / screen.scale, ...styleSheet }),
    };
    return played({
        // An unknown name gives an object whose members do nothing, so the app can create it
        // without failing.
        createHybridObject: (name: string) => played(objects[name]?.()),
        // Both sides share one engine here, so a box merely hands back the value it was given.
        box: (value: unknown) => ({ unbox: () => value }),
        isHybridObject: () => false,
    });
}
