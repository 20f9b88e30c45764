import type { Encryption } from '@/encryption/encryption';
import type { AppLifecycle, AppLifecycleState } from '@/platform/app/appLifecycle.types';
import type { LocalNotifications } from '@/platform/notifications/localNotifications.types';
import type { AsyncLock } from '@/utils/async/lock';
import type { InvalidateSync } from '@/utils/async/loops';
import type { Clock } from '@/utils/async/time';
import type { GitStatusSync } from '../ops/gitStatusSync';
import type { AgentModes } from '../records';
import type { Credentials } from '../relay/credentials';
import type { SocketClient } from '../relay/socket/socketClient';
import type { ModeMeaning } from '../storage/pushPending';
import type { Settings } from '../storage/settings/settings';
import type { storage } from '../storage/storage';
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

/** Everything outside the engine that it uses. Whoever makes an engine hands it over, so a test can play the network. */
export interface EngineFacilities {
    readonly socket: Pick<
        SocketClient,
        'initialize' | 'disconnect' | 'onMessage' | 'onReconnected' | 'onStatusChange' | 'sendAppState'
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
        takeOutOfDraft(sessionId: string, text: string): void;
        clearKezComposer(sessionId: string): void;
        readonly gitStatus: Pick<GitStatusSync, 'getSync' | 'invalidate' | 'followTool' | 'clearForSession'>;
    };
    /** Keeps the changed settings through a restart until the relay has taken them. */
    readonly pendingSettings: { load(): Partial<Settings>; save(changes: Partial<Settings>): void };
    /** The same for what the user wrote. */
    readonly unsentStore: UnsentStore;
}

export interface SignedInAccount {
    /** The address of the relay that holds its sessions. The user may choose another one before the logout. */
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
 * What the files of the engine share: what it was handed, and its state. Each function of the engine takes it first.
 * Each part of the state belongs to the file that its type comes from.
 */
export interface EngineContext extends EngineFacilities {
    /** Null until the start. Compare its `encryption` by identity to see whether the account is still the same. */
    account: SignedInAccount | null;
    isStarted: boolean;
    /** When the relay first listed no computer, though some are known here. */
    noMachinesSince: number | null;
    /** The state that the system reported last. */
    appState: AppLifecycleState;
    /** Calls off the refresh that the last return to the app still owes, because there was no connection. */
    cancelReturnRefresh: (() => void) | null;
    readonly loops: Readonly<Record<CollectionName, InvalidateSync>>;
    /** Makes a loop that tries its command again until it succeeds. */
    readonly createLoop: (command: () => Promise<void>) => InvalidateSync;
    /** Every timer of the engine, so that closing it ends them all. */
    readonly timers: EngineTimers;
    /** Ways to stop listening. */
    readonly subscriptions: (() => void)[];

    /** How many connections have not taken up the one before. With each the relay may be one restored from a copy. */
    connectionCount: number;
    readonly lineWatch: LineWatch;
    readonly streams: SessionStreams;
    /** News of computers count one by one: each takes its time to open, and the latest must have the last word. */
    readonly machineNews: AsyncLock;
    /** By computer its data key as the relay holds it, sealed, or null if it has none. Use `collections/machineKeys`. */
    readonly machineKeys: Map<string, string | null>;
    /** By computer the latest moment of which a list has told, by the relay's clock. */
    readonly machinesListedAt: Map<string, number>;
    /** Sessions and computers that were deleted in this run, in that order. Use `watchDeletions`. */
    readonly deletedIds: string[];
    /** An entry with the session for each open screen that tells of its changes, also where no transcript lies below it. */
    readonly openReviews: Set<{ readonly sessionId: string }>;
    /** Sessions that somebody wants to see and that are not known. The next list tells whether they exist. */
    readonly soughtIds: Set<string>;
    /** Sessions and computers that were spoken of and not known: their list was asked for once. */
    readonly requestedIds: Set<string>;
    /** Where the next fetch of the notices begins. Of those that were pushed since, some may be missing. */
    feedCursor: string | undefined;
    readonly preloader: SessionMessagePreloader;
    readonly avatars: SessionAvatarHydrator;
    readonly activity: ActivityUpdateAccumulator;
    readonly projectPictures: ProjectPictures;
    readonly outboxes: Map<string, SessionOutbox>;
    readonly sendWatchdog: SendWatchdog;
    readonly unsentMessages: UnsentMessages;
    /** Opened data keys by artifact. */
    readonly artifactDataKeys: Map<string, Uint8Array>;
    /**
     * Every key that was changed here and not accepted by the relay yet, with its latest value; of the agents' defaults
     * only the changes (`agents/overrideChanges`).
     */
    changedSettings: Partial<Settings>;
}
