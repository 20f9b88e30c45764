import { useCallback } from 'react';
import { useStore } from 'zustand';
import { useShallow } from 'zustand/react/shallow';
import { memoizeLast } from '@/utils/values/memoizeLast';
import { ownEntry } from '@/utils/values/ownEntry';
import type { FeedItem } from '@/wire/feed';
import type { Machine, Session, UsageData } from '@/wire/storageTypes';
import type { UserProfile } from '@/wire/users';
import { selectAgentFormCommunication, selectPendingCommunications } from '../agents/agentQuestions';
import { engineAccess } from '../engineAccess';
import type { Artifact, FileCacheEntry, GitStatus, GitStatusFiles, Project, ProjectFiles } from '../records';
import { resolveSessionAvatar } from '../sessions/sessionPicture';
import type { Message } from '../transcript/messageTypes';
import type { Profile } from './profile';
import type { SessionListViewItem, SessionsData } from './sessionList/sessionListViewData';
import type { LocalSettings } from './settings/localSettings';
import type { Settings } from './settings/settings';
import { listMachines } from './slices/machinesSlice';
import { storage } from './storage';
import type { StorageState } from './storageState';
import { useDeepEqual } from './useDeepEqual';

/**
 * How views read the store. Each hook renders its view again only when what it gives has changed; "gated" ones give
 * nothing until the first load of the sessions has ended, so that no screen claims to be empty too early.
 */

/** For what no other hook gives. The result counts as unchanged while its fields or entries are the same. */
export function useStorage<Value>(selector: (state: StorageState) => Value): Value {
    return useStore(storage, useShallow(selector));
}

/** Given whenever there is nothing, so that nothing stays the same thing. */
const EMPTY: readonly never[] = [];

// Lists are derived once for all views, and only when their source changed.

const newestFirst = <Item extends { updatedAt: number }>(items: Item[]) =>
    items.sort((first, second) => second.updatedAt - first.updatedAt);

const listSessions = memoizeLast((sessions: StorageState['sessions']) =>
    newestFirst(Object.values(sessions).filter((session) => session.metadata?.isSideChat !== true)),
);

const listSideChats = memoizeLast((sessions: StorageState['sessions']) =>
    Object.values(sessions)
        .filter(({ metadata }) => metadata?.isSideChat === true && metadata.lifecycleState !== 'archived')
        .sort((first, second) => first.createdAt - second.createdAt),
);

const listArtifacts = memoizeLast((artifacts: StorageState['artifacts']) =>
    newestFirst(Object.values(artifacts).filter((artifact) => !artifact.draft)),
);

// --- Settings and account

export function useSetting<Key extends keyof Settings>(key: Key): Settings[Key] {
    return useStorage((state) => state.settings[key]);
}

/** The setter stays the same function for the same key. */
export function useSettingMutable<Key extends keyof Settings>(
    key: Key,
): [Settings[Key], (value: Settings[Key]) => void] {
    const set = useCallback((value: Settings[Key]) => engineAccess().applySettings({ [key]: value }), [key]);
    return [useSetting(key), set];
}

export function useLocalSetting<Key extends keyof LocalSettings>(key: Key): LocalSettings[Key] {
    return useStorage((state) => state.localSettings[key]);
}

export function useLocalSettingMutable<Key extends keyof LocalSettings>(
    key: Key,
): [LocalSettings[Key], (value: LocalSettings[Key]) => void] {
    const set = useCallback(
        (value: LocalSettings[Key]) => storage.getState().applyLocalSettings({ [key]: value }),
        [key],
    );
    return [useLocalSetting(key), set];
}

export function useProfile(): Profile {
    return useStorage((state) => state.profile);
}

// --- Sessions

export function useIsDataReady(): boolean {
    return useStorage((state) => state.isDataReady);
}

/** Gated. */
export function useSessions(): SessionsData | null {
    return useStorage((state) => (state.isDataReady ? state.sessionsData : null));
}

/** Gated. Newest change first, without side chats. */
export function useAllSessions(): readonly Session[] {
    return useStorage((state) => (state.isDataReady ? listSessions(state.sessions) : EMPTY));
}

/** Gated. The store keeps the list, and each item of it, for as long as it says the same. */
export function useSessionListViewData(): SessionListViewItem[] | null {
    return useStorage((state) => (state.isDataReady ? state.sessionListViewData : null));
}

export function useSession(sessionId: string): Session | null {
    return useStorage((state) => ownEntry(state.sessions, sessionId) ?? null);
}

/** Oldest first. */
export function useSideChatSessions(parentSessionId: string): readonly Session[] {
    return useStorage((state) => {
        const chats = parentSessionId
            ? listSideChats(state.sessions).filter(({ metadata }) => metadata?.parentSessionId === parentSessionId)
            : EMPTY;
        return chats.length > 0 ? chats : EMPTY;
    });
}

export function useSessionAvatar(sessionId: string) {
    return useStorage((state) => {
        const session = ownEntry(state.sessions, sessionId);
        return session ? resolveSessionAvatar(session, state.projects) : null;
    });
}

/** Permission requests aside, what the agent waits for. */
export function useSessionPendingCommunications(sessionId: string) {
    return useStore(
        storage,
        useDeepEqual((state: StorageState) =>
            selectPendingCommunications(ownEntry(state.sessions, sessionId)?.agentState),
        ),
    );
}

export function useSessionAgentFormCommunication(sessionId: string, toolUseId: string) {
    return useStore(
        storage,
        useDeepEqual((state: StorageState) =>
            selectAgentFormCommunication(ownEntry(state.sessions, sessionId)?.agentState, toolUseId),
        ),
    );
}

// --- Transcripts

export function useSessionMessages(sessionId: string) {
    return useStorage((state) => {
        const entry = ownEntry(state.sessionMessages, sessionId);
        return {
            messages: entry?.messages ?? EMPTY,
            isLoaded: entry?.isLoaded ?? false,
            hasMoreOlder: entry?.hasMoreOlder ?? false,
            isLoadingOlder: entry?.isLoadingOlder ?? false,
        };
    });
}

export function useSessionMessagePresence(sessionId: string): { hasMessages: boolean; isLoaded: boolean } {
    return useStorage((state) => {
        const entry = ownEntry(state.sessionMessages, sessionId);
        return { hasMessages: !!entry?.messages.length, isLoaded: entry?.isLoaded ?? false };
    });
}

export function useMessage(sessionId: string, messageId: string): Message | null {
    return useStorage((state) => ownEntry(state.sessionMessages, sessionId)?.messagesMap.get(messageId) ?? null);
}

export function useSessionUsage(sessionId: string): UsageData | null {
    return useStorage((state) => ownEntry(state.sessionMessages, sessionId)?.reducerState.latestUsage ?? null);
}

// --- Working copies

function usePathEntry<Entry>(sessionId: string, select: (state: StorageState) => Record<string, Entry | null>) {
    return useStorage((state) => {
        const pathKey = state.getSessionPathKey(sessionId);
        return (pathKey === null ? null : select(state)[pathKey]) ?? null;
    });
}

export function useSessionGitStatus(sessionId: string): GitStatus | null {
    return usePathEntry(sessionId, (state) => state.pathGitStatus);
}

export function useSessionGitStatusFiles(sessionId: string): GitStatusFiles | null {
    return usePathEntry(sessionId, (state) => state.pathGitStatusFiles);
}

export function useSessionProjectFiles(sessionId: string): ProjectFiles | null {
    return usePathEntry(sessionId, (state) => state.pathProjectFiles);
}

export function useSessionFileCache(sessionId: string, filePath: string): FileCacheEntry | null {
    return useStorage((state) => ownEntry(ownEntry(state.sessionFileCache, sessionId) ?? {}, filePath) ?? null);
}

// --- Computers, projects, documents

/** Gated. Newest first; those that are offline only on demand. */
export function useAllMachines({ includeOffline = false } = {}): readonly Machine[] {
    return useStorage((state) => {
        if (!state.isDataReady) return EMPTY;
        const machines = listMachines(state.machines);
        return includeOffline ? machines : machines.filter((machine) => machine.active);
    });
}

export function useMachine(machineId: string): Machine | null {
    return useStorage((state) => ownEntry(state.machines, machineId) ?? null);
}

export function useProjects(): Record<string, Project> {
    return useStorage((state) => state.projects);
}

/** Gated. Newest change first, without drafts. */
export function useArtifacts(): readonly Artifact[] {
    return useStorage((state) => (state.isDataReady ? listArtifacts(state.artifacts) : EMPTY));
}

export function useArtifact(artifactId: string): Artifact | null {
    return useStorage((state) => ownEntry(state.artifacts, artifactId) ?? null);
}

// --- People and feed

function useFriendsWith(status: UserProfile['status']): UserProfile[] {
    return useStorage((state) => Object.values(state.friends).filter((user) => user.status === status));
}

export function useAcceptedFriends(): UserProfile[] {
    return useFriendsWith('friend');
}

/** Those who wait for this account's answer. */
export function useFriendRequests(): UserProfile[] {
    return useFriendsWith('pending');
}

/** Those whose answer this account waits for. */
export function useRequestedFriends(): UserProfile[] {
    return useFriendsWith('requested');
}

export function useFriendsLoaded(): boolean {
    return useStorage((state) => state.friendsLoaded);
}

/** Null for a user that does not exist, undefined for one that nobody has looked up yet. */
export function useUser(userId: string | undefined): UserProfile | null | undefined {
    return useStorage((state) => (userId ? ownEntry(state.users, userId) : undefined));
}

export function useFeedItems(): FeedItem[] {
    return useStorage((state) => state.feedItems);
}

export function useFeedLoaded(): boolean {
    return useStorage((state) => state.feedLoaded);
}

// --- Connection

export function useSocketStatus() {
    return useStorage((state) => ({
        status: state.socketStatus,
        lastConnectedAt: state.socketLastConnectedAt,
        lastDisconnectedAt: state.socketLastDisconnectedAt,
    }));
}
