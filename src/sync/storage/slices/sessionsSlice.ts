import { keepIfEqual } from '@/utils/values/keepIfEqual';
import { ownEntry } from '@/utils/values/ownEntry';
import type { AgentModes, Session } from '../../records';
import { isSessionActive } from '../../sessions/sessionState';
import { without } from '../collections';
import { composerPush } from '../composerPush';
import {
    listKezComposerDrafts,
    loadKezComposerDraft,
    loadSessionDrafts,
    loadSessionLastMessageSentAt,
    saveKezComposerDraft,
    saveSessionDrafts,
    saveSessionLastMessageSentAt,
} from '../persistence';
import type { SeenResults } from '../seenResults';
import { buildSessionsData, type SessionListViewItem, type SessionsData } from '../sessionList/sessionListViewData';
import { isSessionArchived } from '../sessionList/sessionRowData';
import type { StateAccess } from '../storageState';
import { keepComposerCopy } from './kezComposerCopy';
import { mergeSession } from './sessionMerge';
import { replayAgentState, type SessionMessages, withLatestUsage } from './sessionMessages';

type SessionAgentModes = AgentModes & Pick<Session, 'unwrittenModes' | 'modeChoices'>;
export type SessionComposer = Partial<
    Pick<
        Session,
        | 'draft'
        | 'draftUpdatedAt'
        | 'ownDrafts'
        | 'unwrittenModes'
        | 'sentDraftAt'
        | 'permissionMode'
        | 'modelMode'
        | 'effortLevel'
        | 'serviceTier'
    >
>;

export interface SessionsSlice {
    sessions: Record<string, Session>;
    /** Null until the first sessions have come. */
    sessionsData: SessionsData | null;
    sessionListViewData: SessionListViewItem[] | null;
    /**
     * Sessions that were deleted or never existed, as far as the app was told. Any other unknown session may still
     * come.
     */
    goneSessionIds: ReadonlySet<string>;
    /** Sessions that exist and that this phone cannot decrypt. */
    lockedSessionIds: ReadonlySet<string>;

    getActiveSessions: () => Session[];
    /** Merges sessions from the relay into the held ones. It never removes a session. */
    applySessions: (sessions: readonly Session[]) => void;
    /**
     * Call it for offline sessions whose agents are on their way: they were only just started, or their computer has
     * just come back. Until an agent arrives, or should have, its session does not count as ended.
     */
    expectAgents: (sessionIds: readonly string[]) => void;
    updateSessionDraft: (sessionId: string, draft: string | null) => void;
    updateSessionAgentModes: (sessionId: string, modes: SessionAgentModes) => void;
    updateSessionComposer: (sessionId: string, composer: SessionComposer) => void;
    markSessionMessageSent: (sessionId: string) => void;
    /** Takes a session out of sight. What the device has stored for it stays. */
    removeSession: (sessionId: string) => void;
    /** Like `removeSession`, and also deletes what the device has stored for the session. */
    deleteSession: (sessionId: string) => void;
    /**
     * Resets the sessions' versions, so that whatever the relay sends next counts as newer, and removes their
     * transcripts.
     */
    restartSessions: (sessionIds: readonly string[]) => void;
    /** Call it for sessions that the relay does not know. */
    noteGoneSessions: (sessionIds: readonly string[]) => void;
    noteLockedSessions: (sessionIds: readonly string[]) => void;
    /** Deletes what the device has stored for sessions that no longer exist. */
    forgetStoredSessions: (isGone: (sessionId: string) => boolean) => void;
}

/** An agent needs some seconds to connect to the relay. One that takes longer than this has probably failed. */
const ARRIVAL_MS = 10_000;

/** What this device has stored by session id, also for sessions that come late or never. */
interface StoredOfSessions {
    drafts: Record<string, string>;
    sentAt: Record<string, number>;
}

export function createSessionsSlice(
    { get, change, changeHome, changeBehindHome }: StateAccess,
    seenResults: SeenResults,
): SessionsSlice {
    /** Changes only this session's stored draft: another tab of the browser may have written the others. */
    const saveDraft = (id: string, draft: string | null) => {
        const others = without(loadSessionDrafts(), id);
        saveSessionDrafts(draft ? { ...others, [id]: draft } : others);
    };

    /**
     * Merges one session with what this device knows of it. If the agent state is new, its requests also go into the
     * transcript.
     */
    const take = (
        record: Session,
        held: Session | undefined,
        entry: SessionMessages | undefined,
        readStored: () => StoredOfSessions,
    ) => {
        const { id } = record;
        // What is stored for a session counts only when the session comes for the first time since the app's start.
        const stored = held ? undefined : readStored();
        const { session, isAhead } = mergeSession(record, held, {
            draft: stored && ownEntry(stored.drafts, id),
            lastMessageSentAt: stored && ownEntry(stored.sentAt, id),
            loadKezComposer: () => loadKezComposerDraft(id),
        });
        const isAgentNews = !held || session.agentStateVersion > (held.agentStateVersion ?? 0);
        if (!entry || !isAgentNews) return { session, isAhead };
        const transcript = replayAgentState(entry, session);
        return { session: withLatestUsage(session, entry.reducerState), isAhead, transcript };
    };

    const hasFinished = (session: Session, held: Session | undefined) =>
        isIdle(session) && ((held !== undefined && isBusy(held)) || seenResults.hasNewer(session));

    return {
        sessions: {},
        sessionsData: null,
        sessionListViewData: null,
        goneSessionIds: new Set(),
        lockedSessionIds: new Set(),

        getActiveSessions: () => Object.values(get().sessions).filter(isSessionActive),

        applySessions: (incoming) => {
            const state = get();
            const changedSessions: Record<string, Session> = {};
            const changedMessages: Record<string, SessionMessages> = {};
            const newlyUnread: string[] = [];
            const ahead: string[] = [];
            const started: string[] = [];
            let stored: StoredOfSessions | undefined;
            const readStored = () => {
                stored ??= { drafts: loadSessionDrafts(), sentAt: loadSessionLastMessageSentAt() };
                return stored;
            };

            for (const record of incoming) {
                const { id } = record;
                const held = ownEntry(changedSessions, id) ?? ownEntry(state.sessions, id);
                const entry = ownEntry(changedMessages, id) ?? ownEntry(state.sessionMessages, id);
                const { session, isAhead, transcript } = take(record, held, entry, readStored);
                if (isAhead) ahead.push(id);
                if (transcript && transcript !== entry) changedMessages[id] = transcript;
                if (session === held) continue;
                if (id === state.currentViewingSessionId) seenResults.see(session);
                else if (hasFinished(session, held)) newlyUnread.push(id);
                keepComposerCopy(session, held);
                changedSessions[id] = session;
                if (!held && isJustStarted(session)) started.push(id);
            }

            const sessions = overlay(state.sessions, changedSessions);
            const { archivingSessionIds } = state;
            const archiving = [...archivingSessionIds].filter((id) => {
                const session = ownEntry(sessions, id);
                return session !== undefined && !isSessionArchived(session, NO_IDS);
            });
            changeHome({
                sessions,
                sessionsData: keepList(state.sessionsData, buildSessionsData(sessions)),
                sessionMessages: overlay(state.sessionMessages, changedMessages),
                unreadSessionIds: overlayIds(state.unreadSessionIds, newlyUnread),
                archivingSessionIds:
                    archiving.length === archivingSessionIds.size ? archivingSessionIds : new Set(archiving),
            });
            get().expectAgents(started);
            for (const id of ahead) composerPush.flushPending(id);
            for (const { id, draft } of Object.values(changedSessions)) if (draft === '') composerPush.drop(id);
        },

        expectAgents: (ids) => {
            if (ids.length === 0) return;
            const since = Date.now();
            const mark = (marked: readonly string[], expectedSince: number | undefined) => {
                const { sessions, applySessions } = get();
                const changed = { ...sessions };
                for (const id of marked) {
                    const session = ownEntry(sessions, id);
                    if (session && !session.active) changed[id] = { ...session, expectedSince };
                }
                changeBehindHome({ sessions: changed });
                // Builds the lists anew.
                applySessions([]);
            };
            mark(ids, since);
            const isMissing = (id: string) => ownEntry(get().sessions, id)?.expectedSince === since;
            setTimeout(() => {
                const missing = ids.filter(isMissing);
                if (missing.length > 0) mark(missing, undefined);
            }, ARRIVAL_MS);
        },

        updateSessionDraft: (sessionId, text) => {
            const { sessions } = get();
            const session = ownEntry(sessions, sessionId);
            const draft = text?.trim() ? text : null;
            if (!session || (session.draft ?? null) === draft) return;
            const changed = { ...sessions, [sessionId]: { ...session, draft } };
            saveDraft(sessionId, draft);
            changeHome({ sessions: changed });
        },

        updateSessionAgentModes: (sessionId, modes) => {
            const { sessions } = get();
            const held = ownEntry(sessions, sessionId);
            if (held)
                changeBehindHome({
                    sessions: keepIfEqual(sessions, { ...sessions, [sessionId]: { ...held, ...modes } }),
                });
        },

        updateSessionComposer: (sessionId, composer) => {
            const { sessions } = get();
            const held = ownEntry(sessions, sessionId);
            if (!held) return;
            const session = { ...held, ...composer };
            keepComposerCopy(session, held);
            changeBehindHome({ sessions: keepIfEqual(sessions, { ...sessions, [sessionId]: session }) });
        },

        markSessionMessageSent: (sessionId) => {
            const { sessions } = get();
            const session = ownEntry(sessions, sessionId);
            if (!session) return;
            const lastMessageSentAt = Date.now();
            saveSessionLastMessageSentAt({ ...loadSessionLastMessageSentAt(), [sessionId]: lastMessageSentAt });
            changeHome({ sessions: { ...sessions, [sessionId]: { ...session, lastMessageSentAt } } });
        },

        forgetStoredSessions: (isGone) => {
            const [drafts, sentAt] = [loadSessionDrafts(), loadSessionLastMessageSentAt()];
            if (deleteWhere(drafts, isGone)) saveSessionDrafts(drafts);
            if (deleteWhere(sentAt, isGone)) saveSessionLastMessageSentAt(sentAt);
            for (const id of listKezComposerDrafts().filter(isGone)) saveKezComposerDraft(id, null);
            seenResults.forget(isGone);
        },

        noteGoneSessions: (ids) => change({ goneSessionIds: overlayIds(get().goneSessionIds, ids) }),
        noteLockedSessions: (ids) => change({ lockedSessionIds: overlayIds(get().lockedSessionIds, ids) }),

        restartSessions: (ids) => {
            const { sessions, sessionMessages } = get();
            const held = ids.flatMap((id) => ownEntry(sessions, id) ?? []);
            const transcripts = { ...sessionMessages };
            for (const id of ids) delete transcripts[id];
            changeHome({
                sessions: overlay(
                    sessions,
                    Object.fromEntries(held.map((session) => [session.id, withoutVersions(session)])),
                ),
                sessionMessages: transcripts,
            });
        },

        removeSession: (sessionId) => {
            const { sessions, sessionMessages, sessionFileCache, goneSessionIds } = get();
            changeHome({
                sessions: without(sessions, sessionId),
                sessionMessages: without(sessionMessages, sessionId),
                sessionFileCache: without(sessionFileCache, sessionId),
                goneSessionIds: overlayIds(goneSessionIds, [sessionId]),
            });
        },

        deleteSession: (sessionId) => {
            get().removeSession(sessionId);
            get().forgetStoredSessions((id) => id === sessionId);
        },
    };
}

/**
 * The session as it is shown, without the versions and times that tell old updates from new ones, and without what
 * comes from its transcript.
 */
function withoutVersions(session: Session): Session {
    const { avatarRevision, avatarUpdateSeq, projectUpdatedAt, latestUsage, todos, ...shown } = session;
    return { ...shown, seq: 0, metadataVersion: -1, agentStateVersion: -1 };
}

const NO_IDS: ReadonlySet<string> = new Set();

function isJustStarted({ active, createdAt, metadata }: Session): boolean {
    return !active && metadata?.lifecycleState !== 'archived' && Date.now() - createdAt < ARRIVAL_MS;
}

/** Returns whether anything was deleted. */
function deleteWhere(record: Record<string, unknown>, isGone: (id: string) => boolean): boolean {
    const ids = Object.keys(record).filter(isGone);
    for (const id of ids) delete record[id];
    return ids.length > 0;
}

function hasPendingRequest({ agentState }: Session): boolean {
    return Object.keys(agentState?.requests ?? {}).length > 0;
}

/**
 * Whether the agent is working or asks for permission. Its open questions do not count, because answering them is part
 * of the work.
 */
function isBusy(session: Session): boolean {
    return session.thinking || hasPendingRequest(session);
}

function isIdle(session: Session): boolean {
    return session.presence === 'online' && !isBusy(session);
}

function overlay<Value>(held: Record<string, Value>, changed: Record<string, Value>): Record<string, Value> {
    return Object.keys(changed).length === 0 ? held : { ...held, ...changed };
}

function overlayIds(held: ReadonlySet<string>, added: readonly string[]): ReadonlySet<string> {
    return added.every((id) => held.has(id)) ? held : new Set([...held, ...added]);
}

function keepList<Entry>(held: Entry[] | null, next: Entry[]): Entry[] {
    return held?.length === next.length && next.every((entry, index) => entry === held[index]) ? held : next;
}
