/*
 * Builds the one context object that the engine's functions share, and tears it down again. The
 * loops, picture loaders and accumulators are wired to it through callbacks that look up the
 * account and the store only when they run, so they can be created before anybody has signed in.
 * Most work is started by invalidating a loop, which then runs its fetch function with retries.
 * Closing goes through the same parts and stops what may still be running or waiting.
 */
import { log } from '@/log';
import { AsyncLock } from '@/utils/async/lock';
import { InvalidateSync } from '@/utils/async/loops';
import { backoff } from '@/utils/async/time';
import { ownEntry } from '@/utils/values/ownEntry';
import { loadProjectAvatar } from '../relay/resources/apiProjects';
import { fetchArtifactsList } from './collections/artifacts';
import { fetchFeed } from './collections/feed';
import { fetchFriends } from './collections/friends';
import { fetchMachines } from './collections/machines';
import { fetchNativeUpdate } from './collections/nativeUpdate';
import { fetchProfile } from './collections/profile';
import { fetchProjects } from './collections/projects';
import { registerPushToken } from './collections/pushToken';
import { fetchSessions } from './collections/sessions';
import { syncSettings } from './collections/settingsSync';
import type { EngineContext, EngineFacilities } from './engineContext';
import { EngineTimers } from './engineTimers';
import { handleAppState } from './lifecycle/lifecycle';
import { LineWatch } from './lifecycle/lineWatch';
import { fetchMessages } from './messages/newMessages';
import { preloadLatestPage, SessionMessagePreloader } from './messages/preloading';
import { SessionStreams } from './messages/sessionStreams';
import { loadSessionAvatar } from './pictures/loadSessionAvatar';
import { ProjectPictures } from './pictures/projectPictures';
import { SessionAvatarHydrator } from './pictures/sessionAvatarHydrator';
import { createSendWatchdog, withdrawNotices } from './sending/sendWatchdog';
import { UnsentMessages } from './sending/unsentMessages';
import { ActivityUpdateAccumulator } from './updates/activityAccumulator';
import { flushActivityUpdates } from './updates/ephemeral';

/**
 * Handed to the accumulator together with the engine's timers, so closing the engine also drops a
 * flush that is still waiting.
 */
const ACTIVITY_DEBOUNCE_MS = 2_000;
/** At a start all pictures are missing, and the session that one opens must not wait behind them. */
const PICTURES_AT_A_TIME = 3;

/** Sets the engine up without using the network. The first requests leave with `startUp`. */
export function createEngine(facilities: EngineFacilities): EngineContext {
    const { clock, lifecycle, storage } = facilities;
    const timers = new EngineTimers(clock);
    // Home shows the few pictures of projects before any of a session, so they do not wait for hundreds of those.
    const projectPictureTurns = new AsyncLock();
    // Has no `isWanted`, unlike the loops for lists below, so a command made with this one goes on
    // being retried while the app is in the background. That matters for work that no later
    // refresh would repeat.
    const createLoop = (command: () => Promise<void>) =>
        new InvalidateSync(command, (run, signal) => backoff(run, { persistent: true, signal, clock }));
    // In the background a list that failed is not tried again: the return to the app refreshes all lists.
    const isWanted = () => engine.appState === 'active';
    const createListLoop = (command: () => Promise<void>) =>
        new InvalidateSync(command, (run, signal) => backoff(run, { persistent: true, signal, isWanted, clock }));

    // The callbacks in this literal refer to `engine` before it is assigned. That works only
    // because they run later: a constructor that called one of them at once would hit the
    // uninitialized constant and throw a ReferenceError. The facilities are spread first, so the
    // engine's own fields would win over one of the same name.
    const engine: EngineContext = {
        ...facilities,
        account: null,
        isStarted: false,
        noMachinesSince: null,
        appState: lifecycle.current(),
        cancelReturnRefresh: null,
        createLoop,
        loops: {
            sessions: createListLoop(() => fetchSessions(engine)),
            projects: createListLoop(() => fetchProjects(engine)),
            settings: createListLoop(() => syncSettings(engine)),
            profile: createListLoop(() => fetchProfile(engine)),
            machines: createListLoop(() => fetchMachines(engine)),
            nativeUpdate: createListLoop(() => fetchNativeUpdate(engine)),
            artifacts: createListLoop(() => fetchArtifactsList(engine)),
            friends: createListLoop(() => fetchFriends(engine)),
            friendRequests: createListLoop(async () => {
                // Makes no request and succeeds at once. The entry has to exist because `loops` is
                // typed as a record with a loop for every collection name.
                log.log('👥 fetchFriendRequests called - now handled by fetchFriends');
            }),
            feed: createListLoop(() => fetchFeed(engine)),
            pushToken: createListLoop(() => registerPushToken(engine)),
        },
        timers,
        subscriptions: [],
        connectionCount: 0,
        updatesApplied: Promise.resolve(),
        sessionList: null,
        lineWatch: new LineWatch(timers, (isLineDown) => {
            storage.getState().applyLineDown(isLineDown);
            // A relay that refuses the token accepts no connection either. This request finds that out and gets a new
            // token.
            if (isLineDown) engine.loops.profile.invalidate();
        }),
        streams: new SessionStreams((stream) => createListLoop(() => fetchMessages(engine, stream()))),
        machineNews: new AsyncLock(),
        machineKeys: new Map(),
        machinesListedAt: new Map(),
        deletedIds: [],
        unlistedSince: new Map(),
        openReviews: new Set(),
        soughtIds: new Set(),
        requestedIds: new Set(),
        feedCursor: undefined,
        preloader: new SessionMessagePreloader((sessionId, signal) => preloadLatestPage(engine, sessionId, signal)),
        avatars: new SessionAvatarHydrator({
            timers,
            turns: new AsyncLock(PICTURES_AT_A_TIME),
            read: (sessionId) => ownEntry(storage.getState().sessions, sessionId),
            load: async (sessionId, descriptor, signal) => {
                // Read at each load, because the account is null when the engine is created and is
                // set later. Without one there is nothing to decrypt with, and the answer is null.
                const { account } = engine;
                if (!account) return null;
                return loadSessionAvatar(account.credentials, account.encryption, sessionId, descriptor, signal);
            },
            publish: (sessionId, avatar) => {
                // The session is read again here, since it may have changed or been deleted while
                // the picture was loading. Spreading the present one keeps those changes, and a
                // deleted session is not put back into the store by its avatar.
                const session = ownEntry(storage.getState().sessions, sessionId);
                if (session) storage.getState().applySessions([{ ...session, avatar }]);
            },
        }),
        activity: new ActivityUpdateAccumulator(
            (updates, newest) => flushActivityUpdates(engine, updates, newest),
            timers,
            ACTIVITY_DEBOUNCE_MS,
        ),
        projectPictures: new ProjectPictures({
            load: async (projectId, picture, dataKey) => {
                // Held in a constant across the await, so the key and the credentials of the
                // download belong to the same account even if `engine.account` is replaced
                // meanwhile.
                const { account } = engine;
                const blobKey = await account?.encryption.getProjectBlobKey(dataKey);
                if (!account || !blobKey) return null;
                // The turn is taken only once the key is there, so a project without a usable key
                // never holds up the others. This lock is separate from the one for session
                // avatars.
                return projectPictureTurns.inLock(() =>
                    loadProjectAvatar(account.credentials, projectId, picture, blobKey),
                );
            },
            publish: (projectId, avatar) => storage.getState().applyProjectAvatar(projectId, avatar),
        }),
        outboxes: new Map(),
        sendWatchdog: createSendWatchdog(),
        unsentMessages: new UnsentMessages(facilities.unsentStore, () => withdrawNotices(engine)),
        artifactDataKeys: new Map(),
        changedSettings: facilities.pendingSettings.load(),
    };
    // Subscribed after the literal is complete, because the handler needs the whole engine. The
    // returned function is kept so that `closeEngine` can end the subscription.
    engine.subscriptions.push(lifecycle.subscribe((state) => handleAppState(engine, state)));
    return engine;
}

/** Ends everything that the engine began. A closed engine cannot be started again. */
export function closeEngine(engine: EngineContext): void {
    // `splice(0)` empties the list while handing over its entries, so a second call finds none and
    // no subscription is ended twice. They go first, so that no app state change reaches an engine
    // that is half closed.
    for (const unsubscribe of engine.subscriptions.splice(0)) unsubscribe();
    for (const loop of Object.values(engine.loops)) loop.stop();
    // Outboxes have loops of their own outside `engine.loops`. A request that is already under way
    // is aborted as well, if there is one.
    for (const { loop, request } of engine.outboxes.values()) {
        loop.stop();
        request?.abort();
    }
    engine.streams.stop();
    engine.preloader.cancel();
    engine.avatars.clear();
    engine.timers.clear();
    engine.socket.disconnect();
}
