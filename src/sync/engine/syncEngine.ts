import type { Encryption } from '@/encryption/encryption';
import type { EngineAccess } from '../engineAccess';
import type { SendMessageOptions } from '../outgoing';
import type { Artifact } from '../records';
import type { Credentials } from '../relay/credentials';
import type { Settings } from '../storage/settings/settings';
import type { Message } from '../transcript/messageTypes';
import { createArtifact, fetchArtifactsList, fetchArtifactWithBody, updateArtifact } from './collections/artifacts';
import { fetchMachines } from './collections/machines';
import { refreshSessions, refreshSessionsOnce } from './collections/refreshSessions';
import { changeSettings } from './collections/settingsSync';
import { assumeUsers } from './collections/users';
import { closeEngine, createEngine } from './createEngine';
import type { EngineContext, EngineFacilities, SignedInAccount } from './engineContext';
import { openReview, showSession } from './lifecycle/lifecycle';
import { refetchMachinesAfterPairing } from './lifecycle/pairingRefetch';
import { bringUpToDate, seekSession } from './lifecycle/sessionRefresh';
import { startUp } from './lifecycle/startUp';
import { loadOlderMessages } from './messages/olderMessages';
import { uploadSessionBlob } from './sending/attachments';
import { takeBackMessage } from './sending/pendingMessages';
import { sendMessage } from './sending/sendMessage';
import { ensureSessionReady } from './sending/sessionReadiness';
import { handleDeleteArtifact } from './updates/artifactUpdates';
import { handleDeleteMachine } from './updates/machineUpdates';
import { handleDeleteSession } from './updates/sessionUpdates';

/**
 * Keeps the store in step with the relay for the signed-in account. Each member is one call into the file that does the
 * work, and can be passed on as a plain function.
 */
export class Sync implements EngineAccess {
    private readonly engine: EngineContext;

    constructor(facilities: EngineFacilities) {
        this.engine = createEngine(facilities);
    }

    /** Starts with an account that was just created or signed in. Resolves when its settings and profile are here. */
    create = (credentials: Credentials): Promise<void> => startUp(this.engine, credentials, true);
    /** Starts with the credentials that are stored on the device. Only the first start of an engine counts. */
    restore = (credentials: Credentials): Promise<void> => startUp(this.engine, credentials, false);
    close = (): void => closeEngine(this.engine);

    get encryption(): Encryption {
        return this.account.encryption;
    }
    /** Identifies the account in anonymous analytics. Like `serverID` it is empty until the engine has started. */
    get anonID(): string {
        return this.engine.account?.encryption.anonID ?? '';
    }
    get serverID(): string {
        return this.engine.account?.serverID ?? '';
    }
    getCredentials = (): Credentials | undefined => this.engine.account?.credentials;

    /** Call it when a screen shows the session. */
    onSessionVisible = (sessionId: string): void => showSession(this.engine, sessionId);
    /**
     * For a screen that shows what a session has changed: keeps it up to date until the returned function is called.
     */
    openReview = (sessionId: string): (() => void) => openReview(this.engine, sessionId);
    /** For a screen whose session the store lacks: fetches the session, or notes that it is gone. */
    seekSession = (sessionId: string): void => seekSession(this.engine, sessionId);
    /** Call it when a finger touches the session's row: loads the newest messages before the session opens. */
    preloadSession = (sessionId: string): void => this.engine.preloader.preload(sessionId);
    loadOlderMessages = (sessionId: string): Promise<boolean> => loadOlderMessages(this.engine, sessionId);
    ensureSessionReady = (sessionId: string): Promise<void> => ensureSessionReady(this.engine, sessionId);
    bringUpToDate = (sessionId: string): Promise<boolean> => bringUpToDate(this.engine, sessionId);
    wasOpened = (sessionId: string): boolean => this.engine.streams.get(sessionId)?.wasOpened === true;
    /** Resolves to whether the message was queued. If it was not, the user has been told why. */
    sendMessage = (sessionId: string, text: string, options?: SendMessageOptions): Promise<boolean> =>
        sendMessage(this.engine, sessionId, text, options);
    /**
     * Takes a message that was not sent out of the transcript, and returns its text and pictures. Returns nothing if
     * the relay has it after all.
     */
    takeBackMessage = (localId: string): Message[] => takeBackMessage(this.engine, localId);
    /**
     * Removes a deleted session from this device. The relay announces the deletion as well, but that update may be
     * lost.
     */
    forgetSession = (sessionId: string): void => handleDeleteSession(this.engine, sessionId);
    uploadSessionBlob = (sessionId: string, name: string, bytes: Uint8Array): Promise<{ ref: string; size: number }> =>
        uploadSessionBlob(this.engine, sessionId, name, bytes);

    /** Pass only the settings to change. They apply at once, and are sent to the relay as soon as possible. */
    applySettings = (changes: Partial<Settings>): void => changeSettings(this.engine, changes);

    refreshSessions = (heardWithinMs?: number): Promise<void> => refreshSessions(this.engine, heardWithinMs);
    refreshSessionsOnce = (): Promise<void> => refreshSessionsOnce(this.engine);
    refreshProfile = (): Promise<void> => this.engine.loops.profile.invalidateAndAwait();
    /** Makes one attempt, and rejects if it fails. */
    refreshMachines = (): Promise<void> => fetchMachines(this.engine);
    /**
     * Removes a deleted computer from this device. The relay announces the deletion as well, but that update may be
     * lost.
     */
    forgetMachine = (machineId: string): Promise<void> =>
        this.engine.machineNews.inLock(() => handleDeleteMachine(this.engine, machineId));
    /** Looks for a computer that was just paired, until it should be there. */
    refetchMachinesAfterPairing = (): Promise<void> => refetchMachinesAfterPairing(this.engine);
    /** Resolves once each of these users was looked up. */
    assumeUsers = (ids: string[]): Promise<void> => assumeUsers(this.engine, ids);

    fetchArtifactsList = (): Promise<void> => fetchArtifactsList(this.engine);
    /** Null when the artifact cannot be fetched or decrypted. The caller puts it into the store. */
    fetchArtifactWithBody = (id: string): Promise<Artifact | null> => fetchArtifactWithBody(this.engine, id);
    /** Resolves to the new artifact's id. */
    createArtifact = (
        title: string | null,
        body: string | null,
        sessions?: unknown,
        draft?: boolean,
        id?: string,
    ): Promise<string> => createArtifact(this.engine, title, body, sessions, draft, id);
    /** Rejects when the artifact has been changed elsewhere meanwhile. */
    updateArtifact = (
        id: string,
        title: string | null,
        body: string | null,
        sessions?: unknown,
        draft?: boolean,
    ): Promise<void> => updateArtifact(this.engine, id, title, body, sessions, draft);
    /** Removes a deleted artifact from this device. A list that was requested before does not bring it back. */
    forgetArtifact = (id: string): void => handleDeleteArtifact(this.engine, id);

    private get account(): SignedInAccount {
        if (!this.engine.account) throw new Error('Not signed in');
        return this.engine.account;
    }
}
