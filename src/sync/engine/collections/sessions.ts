import type { Encryption } from '@/encryption/encryption';
import { log } from '@/log';
import { createBreather } from '@/utils/async/breather';
import type { Complete } from '@/utils/values/complete';
import { fieldsOf } from '@/utils/values/fields';
import { ownEntry } from '@/utils/values/ownEntry';
import { sessionAvatarDescriptorSchema, sessionAvatarRevisionSchema } from '@/wire/sessionAvatar';
import type { Session } from '../../records';
import { attemptRelayCall } from '../../relay/relayCall';
import { getServerUrl } from '../../relay/serverConfig';
import type { EngineContext } from '../engineContext';
import { avatarAfterList } from '../pictures/sessionAvatarRules';
import { applySessions } from '../sessionWrites';
import type { SignOfLife } from '../updates/activityAccumulator';
import { removeSession } from '../updates/sessionUpdates';
import { expectList, readEntries, type SessionEntry, SessionEntrySchema } from './listEntries';
import { hasLowerVersion, reloadTranscripts, restartSessions } from './restoredRelay';
import { forgetUnlisted } from './unlistedSessions';
import { keepChangedFields, keepLiveFields, watchDeletions } from './whileListing';

/** What only this device knows of a session, and the relay's list never tells. */
type DeviceField =
    | 'avatar'
    | 'avatarUpdateSeq'
    | 'draft'
    | 'draftUpdatedAt'
    | 'permissionMode'
    | 'modelMode'
    | 'effortLevel'
    | 'serviceTier'
    | 'ownDrafts'
    | 'sentDraftAt'
    | 'unwrittenModes'
    | 'modeChoices'
    | 'lastMessageSentAt'
    | 'expectedSince'
    | 'silentSince'
    | 'latestUsage'
    | 'todos';
type ListedSession = Complete<Omit<Session, DeviceField>>;

/** When a list of sessions was asked for, and what it held. */
export interface SessionList {
    readonly askedAt: number;
    readonly connectionCount: number;
    /** Null until the list is in the store, and for ever if it does not come. */
    ids: ReadonlySet<unknown> | null;
}

const OPENED_TOGETHER = 32;
const DOUBTED_TOGETHER = 20;
const COMPUTERS_WAIT_MS = 3_000;

/**
 * The command of the sessions' loop. A known session that is not listed stays, unless the relay has also answered that
 * it has no messages of it.
 */
export async function fetchSessions(engine: EngineContext): Promise<void> {
    const { account } = engine;
    if (!account) return;
    const { encryption } = account;
    const { clock, connectionCount } = engine;
    const sessionList: SessionList = { askedAt: clock.now(), connectionCount, ids: null };
    engine.sessionList = sessionList;
    // Heartbeats that still wait to be written are older than the list. Written after it, they would pass for newer.
    engine.activity.flush();
    const toldBefore = engine.activity.allTold();
    const isDeleted = watchDeletions(engine);
    const askedAt = engine.clock.now();
    const sought = [...engine.soughtIds];
    const streamsToRestart = engine.streams.all().filter((stream) => stream.hasLostMessages);
    const heldBefore = engine.storage.getState().sessions;
    const failure = 'Failed to fetch sessions';
    const list = await attemptRelayCall(getServerUrl(), account.credentials, {
        path: '/v1/sessions',
        contentType: true,
        failure,
        read: async (response) => expectList(fieldsOf(await response.json()).sessions, failure),
    });
    const entries = readEntries(SessionEntrySchema, list);
    // A session still exists if its entry cannot be read.
    const listed = new Set(list.map((entry) => fieldsOf(entry).id));
    for (const id of Object.keys(heldBefore)) {
        const stream = engine.streams.get(id);
        if (!stream?.isMissing) continue;
        // A relay that lists the session has it, whatever it answered before.
        if (listed.has(id)) stream.isMissing = false;
        else removeSession(engine, id);
    }

    const entriesToRestart = entries.filter(
        (entry) =>
            streamsToRestart.some(({ sessionId }) => sessionId === entry.id) ||
            encryption.getSessionEncryption(entry.id)?.isReplacedBy(entry) ||
            hasLowerVersion(entry, ownEntry(heldBefore, entry.id), ['metadataVersion', 'agentStateVersion']),
    );
    const idsToRestart = entriesToRestart.map(({ id }) => id);
    const heldNow = engine.storage.getState().sessions;
    // Restarting a session also loses what was pushed since the list was requested. Another list brings that back.
    if (idsToRestart.some((id) => heldNow[id] !== heldBefore[id])) engine.loops.sessions.invalidate();
    restartSessions(engine, idsToRestart);
    // These sessions get their keys first: calls to their agents need them, and decrypting all other sessions may take
    // long.
    for (const entry of entriesToRestart) await registerKeys(encryption, entry);
    const restarted = engine.storage.getState().sessions;
    const before = { ...heldBefore, ...Object.fromEntries(idsToRestart.map((id) => [id, restarted[id]])) };

    const opened: Session[] = [];
    const breathe = createBreather();
    for (let start = 0; start < entries.length; start += OPENED_TOGETHER) {
        const batch = entries.slice(start, start + OPENED_TOGETHER);
        const known = engine.storage.getState().sessions;
        const sessions = await Promise.all(batch.map((entry) => openSession(encryption, entry, known[entry.id])));
        opened.push(...sessions.filter((session) => session !== null));
        await breathe();
    }

    const held = engine.storage.getState().sessions;
    const told = engine.activity.allTold();
    const sessions = opened
        .filter(({ id }) => !isDeleted(id))
        .map((session) => {
            const { id } = session;
            return mergeListed(session, held[id] ?? asHeard(session, told.get(id), toldBefore.get(id)), before[id]);
        })
        // Their pictures are asked for in this order, and the newest sessions are the ones in sight.
        .sort((first, second) => second.updatedAt - first.updatedAt);
    applySessions(engine, sessions);
    engine.avatars.retryFailed();
    reloadTranscripts(engine, idsToRestart);
    // An empty list may be a fault of the relay.
    if (entries.length > 0) {
        forgetUnlisted(engine, listed, askedAt);
        doubtUnlisted(engine, heldBefore, listed);
    }
    const { noteGoneSessions, noteLockedSessions, sessions: shown } = engine.storage.getState();
    noteGoneSessions(sought.filter((id) => !listed.has(id)));
    noteLockedSessions(sought.filter((id) => listed.has(id) && !ownEntry(shown, id) && !isDeleted(id)));
    for (const id of sought) engine.soughtIds.delete(id);
    sessionList.ids = listed;
    void announceReady(engine);
    engine.loops.projects.invalidate();
    log.log(`📥 fetchSessions completed - processed ${sessions.length} sessions`);
    const latestIds = sessions.slice(0, 12).map(({ id }) => id);
    console.log(`[perf] recent-sessions ${latestIds.join(',')}`);
}

/**
 * Asks for the messages of known sessions that the list lacks, because they may have been deleted while the phone was
 * away. If the relay does not know a session's messages either, the next list removes it.
 */
function doubtUnlisted(
    { storage, streams }: EngineContext,
    heldBefore: Readonly<Record<string, Session>>,
    listed: ReadonlySet<unknown>,
): void {
    const { sessions } = storage.getState();
    const doubted = Object.keys(heldBefore).filter((id) => !listed.has(id) && Object.hasOwn(sessions, id));
    for (const id of doubted.slice(0, DOUBTED_TOGETHER)) streams.of(id).loop.invalidate();
}

/**
 * Lets the home screen show its data. It shows sessions by computer and therefore waits for the computers, but not for
 * long: a relay that cannot list them must not hold up the sessions.
 */
async function announceReady({ storage, loops, timers }: EngineContext): Promise<void> {
    const { isDataReady, applyReady } = storage.getState();
    if (isDataReady) return;
    timers.after(COMPUTERS_WAIT_MS, applyReady);
    await loops.machines.awaitQueue();
    applyReady();
}

/** Decrypts a session's data key and keeps it, so that later refreshes do not decrypt it again. */
async function registerKeys(encryption: Encryption, { id, dataEncryptionKey }: SessionEntry): Promise<void> {
    if (encryption.getSessionEncryption(id)) return;
    const dataKey = dataEncryptionKey ? await encryption.decryptEncryptionKey(dataEncryptionKey) : null;
    if (dataEncryptionKey && !dataKey) {
        console.error(`Failed to decrypt data encryption key for session ${id}`);
        return;
    }
    await encryption.initializeSessions([[id, dataKey]]);
}

async function openSession(
    encryption: Encryption,
    entry: SessionEntry,
    held: Session | undefined,
): Promise<ListedSession | null> {
    const { id, metadataVersion, agentStateVersion } = entry;
    await registerKeys(encryption, entry);
    const keys = encryption.getSessionEncryption(id);
    if (!keys) return null;
    try {
        const isMetadataHeld = held?.metadata && held.metadataVersion >= metadataVersion;
        const isAgentStateHeld = held?.agentState && held.agentStateVersion >= agentStateVersion;
        const { seq, createdAt, updatedAt, active, activeAt, dataEncryptionKey, projectId } = entry;
        return {
            id,
            seq,
            createdAt,
            updatedAt,
            active,
            activeAt,
            presence: active ? 'online' : activeAt,
            dataEncryptionKey,
            projectId,
            projectUpdatedAt: updatedAt,
            metadata: isMetadataHeld ? held.metadata : await keys.decryptMetadata(metadataVersion, entry.metadata),
            metadataVersion: isMetadataHeld ? held.metadataVersion : metadataVersion,
            agentState: isAgentStateHeld
                ? held.agentState
                : await keys.decryptAgentState(agentStateVersion, entry.agentState),
            agentStateVersion: isAgentStateHeld ? held.agentStateVersion : agentStateVersion,
            avatarDescriptor: sessionAvatarDescriptorSchema.safeParse(entry.avatar).data ?? null,
            avatarRevision: sessionAvatarRevisionSchema.safeParse(entry.avatarVersion).data,
            thinking: false,
            thinkingAt: 0,
        };
    } catch (error) {
        console.error(`Failed to decrypt session ${id}:`, error);
        return null;
    }
}

/**
 * Applies a sign of life that came before the session was known here. Only signs of life tell whether the agent is
 * working, and the next one may take a while. Whether the session is online is in the list as well, so for that the
 * sign counts only if it came after the list was requested.
 */
function asHeard(
    listed: Session,
    told: SignOfLife | undefined,
    toldBefore: SignOfLife | undefined,
): Session | undefined {
    if (!told) return undefined;
    const { thinking, activeAt: thinkingAt, active, activeAt } = told;
    return { ...listed, thinking, thinkingAt, ...(told !== toldBefore && { active, activeAt }) };
}

/**
 * Fields with a merge rule of their own: updates change them together, or a version or time tells which value is newer.
 */
const WITH_OWN_RULE: ReadonlySet<PropertyKey> = new Set<keyof Session>([
    ...(['avatarDescriptor', 'avatarRevision', 'seq', 'updatedAt', 'active', 'activeAt', 'presence'] as const),
    ...(['projectId', 'projectUpdatedAt', 'metadata', 'metadataVersion', 'agentState', 'agentStateVersion'] as const),
    ...(['thinking', 'thinkingAt'] as const),
]);

function mergeListed(listed: Session, held: Session | undefined, before: Session | undefined): Session {
    const merged: Session = {
        ...listed,
        ...keepChangedFields(listed, held, before, WITH_OWN_RULE),
        ...avatarAfterList(listed, held, before),
        ...keepLiveFields(listed, held, before, ['seq', 'updatedAt']),
        ...keepLiveFields(listed, held, before, ['active', 'activeAt', 'presence']),
    };
    if (!held) return merged;
    const { projectId, projectUpdatedAt = 0 } = held;
    if (projectUpdatedAt !== before?.projectUpdatedAt && projectUpdatedAt > listed.updatedAt) {
        Object.assign(merged, { projectId, projectUpdatedAt });
    }
    if (held.metadataVersion > listed.metadataVersion) {
        merged.metadata = held.metadata;
        merged.metadataVersion = held.metadataVersion;
    }
    if (held.agentStateVersion > listed.agentStateVersion) {
        merged.agentState = held.agentState;
        merged.agentStateVersion = held.agentStateVersion;
    }
    // Only live updates tell whether the agent is working. An agent that has ended is not.
    if (merged.active) {
        merged.thinking = held.thinking;
        merged.thinkingAt = held.thinkingAt;
    }
    return merged;
}
