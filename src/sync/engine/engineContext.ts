import type { Encryption } from '@/encryption/encryption';
import type { AppLifecycle, AppLifecycleState } from '@/platform/app/appLifecycle.types';
import type { LocalNotifications } from '@/platform/notifications/localNotifications.types';
import type { AsyncLock } from '@/utils/async/lock';
import type { InvalidateSync } from '@/utils/async/loops';
import type { Clock } from '@/utils/async/time';
import type { GitStatusSync } from '../ops/gitStatusSync';
import type { AgentModes, ModeMeaning } from '../records';
import type { Credentials } from '../relay/credentials';
import type { SocketClient } from '../relay/socket/socketClient';
import type { Settings } from '../storage/settings/settings';
import type { storage } from '../storage/storage';
import type { SessionList } from './collections/sessions';
import type { EngineTimers } from './engineTimers';
import type { LineWatch } from './lifecycle/lineWatch';
import type { SessionMessagePreloader } from './messages/preloading';
import type { SessionStreams } from './messages/sessionStreams';
import type { ProjectPictures } from './pictures/projectPictures';
import type { SessionAvatarHydrator } from './pictures/sessionAvatarHydrator';
import type { SessionOutbox } from './sending/outbox';
import type { SendWatchdog } from './sending/sendWatchdog';
import type { UnsentMessages, UnsentStore } from './sending/unsentMessages';
import type { ActivityUpdateAccumulator } from './updates/activityAccumulator';

/**
 * Everything that the engine uses from outside. Whoever creates an engine passes it in, so a test can play the network.
 */
export interface EngineFacilities {
    readonly socket: Pick<
        SocketClient,
        | 'initialize'
        | 'disconnect'
        | 'onMessage'
        | 'onReconnected'
        | 'onStatusChange'
        | 'sendAppState'
        | 'heardAllWithin'
    >;
    readonly storage: Pick<typeof storage, 'getState' | 'subscribe'>;
    readonly clock: Clock;
    readonly lifecycle: AppLifecycle;
    readonly notifications: LocalNotifications;
    readonly keepAlive: {
        syncWithSetting(): Promise<void>;
        installAppStateGuard(): void;
    };
    /** Tells the user why something was not done, with a button that only closes. */
    readonly alert: (title: string, message: string) => void;
    readonly operations: {
        setAgentModes(sessionId: string, modes: AgentModes, meaning: ModeMeaning): void;
        releaseSpawnedSession(sessionId: string): void;
        storeTyped(sessionId: string): void;
        takeOutOfDraft(sessionId: string, text: string): void;
        clearKezComposer(sessionId: string): void;
        readonly gitStatus: Pick<GitStatusSync, 'getSync' | 'follow' | 'followTool' | 'clearForSession'>;
    };
    /** Keeps the changed settings through a restart until the relay has taken them. */
    readonly pendingSettings: { load(): Partial<Settings>; save(changes: Partial<Settings>): void };
    /** Keeps the user's messages through a restart until the relay has taken them. */
    readonly unsentStore: UnsentStore;
}

export interface SignedInAccount {
    /**
     * The address of the relay that holds the account's sessions. Another address that the user saves holds from the
     * next sign-in.
     */
    readonly server: string;
    readonly credentials: Credentials;
    readonly encryption: Encryption;
    /** The account's id. */
    readonly serverID: string;
}

/** What the relay keeps and this device refreshes as a whole. */
export type CollectionName =
    | 'sessions'
    | 'projects'
    | 'settings'
    | 'profile'
    | 'machines'
    | 'nativeUpdate'
    | 'artifacts'
    | 'friends'
    | 'friendRequests'
    | 'feed'
    | 'pushToken';

/**
 * What the engine's files share: the facilities that it was handed, and its state. Every function of the engine takes
 * this context as its first parameter. Each part of the state belongs to the file that its type comes from.
 */
export interface EngineContext extends EngineFacilities {
    /** Null until the start. Compare its `encryption` by identity to see whether the account is still the same. */
    account: SignedInAccount | null;
    isStarted: boolean;
    /** When the relay first listed no computer, though some are known here. */
    noMachinesSince: number | null;
    /** The state that the system reported last. */
    appState: AppLifecycleState;
    /**
     * Set while the app has started or returned to the screen, but is not connected yet: cancels the refresh that waits
     * for the connection.
     */
    cancelReturnRefresh: (() => void) | null;
    readonly loops: Readonly<Record<CollectionName, InvalidateSync>>;
    /** Makes a loop that tries its command again until it succeeds. */
    readonly createLoop: (command: () => Promise<void>) => InvalidateSync;
    /** Every timer of the engine, so that closing it ends them all. */
    readonly timers: EngineTimers;
    /** Functions that end the engine's subscriptions. */
    readonly subscriptions: (() => void)[];

    /**
     * Counts the connections that did not resume the one before. After each of them the relay may have been restored
     * from a backup.
     */
    connectionCount: number;
    /** Resolves once every update that has come so far is in the store. */
    updatesApplied: Promise<void>;
    /** The list of sessions that was asked for last. Use `refreshSessions`. */
    sessionList: SessionList | null;
    readonly lineWatch: LineWatch;
    readonly streams: SessionStreams;
    /**
     * Held while an update about a computer is applied. Each is decrypted first, and without the lock a later one could
     * be overtaken by an earlier one.
     */
    readonly machineNews: AsyncLock;
    /**
     * Each computer's data key by the computer's id, sealed as the relay holds it, or null if it has none. Use
     * `collections/machineKeys`.
     */
    readonly machineKeys: Map<string, string | null>;
    /**
     * The latest time that a list gave for each computer, by the relay's clock. An update from before that time is out
     * of date.
     */
    readonly machinesListedAt: Map<string, number>;
    /** Sessions and computers that were deleted in this run, in that order. Use `watchDeletions`. */
    readonly deletedIds: string[];
    /**
     * By the id of a session that the lists lack, when the first of them was asked for. It has only sessions of which
     * the device stores something.
     */
    readonly unlistedSince: Map<string, number>;
    /**
     * One entry for each open screen that shows what a session has changed. Such a screen may be open without the
     * session's transcript below it.
     */
    readonly openReviews: Set<{ readonly sessionId: string }>;
    /**
     * Ids of sessions that a screen wants to show and that are not known here. The next list tells whether they exist.
     */
    readonly soughtIds: Set<string>;
    /**
     * Ids of unknown sessions and computers that an update has named. Each makes the engine fetch its list only once.
     */
    readonly requestedIds: Set<string>;
    /**
     * The cursor at which the next fetch of the inbox begins. Pushed notices do not move it, because others between
     * them may have been missed.
     */
    feedCursor: string | undefined;
    readonly preloader: SessionMessagePreloader;
    readonly avatars: SessionAvatarHydrator;
    readonly activity: ActivityUpdateAccumulator;
    readonly projectPictures: ProjectPictures;
    readonly outboxes: Map<string, SessionOutbox>;
    readonly sendWatchdog: SendWatchdog;
    readonly unsentMessages: UnsentMessages;
    /** Decrypted data keys, by the id of their artifact. */
    readonly artifactDataKeys: Map<string, Uint8Array>;
    /**
     * The settings that were changed here and not accepted by the relay yet, each with its latest value. Of the agents'
     * defaults it holds only the changes (`agents/overrideChanges`).
     */
    changedSettings: Partial<Settings>;
}
