import type { AgentState, TodoItem } from '@/wire/agentState';
import type { MachineMetadata, Metadata } from '@/wire/metadata';
import type { LoadedAvatar, SessionAvatarDescriptor } from '@/wire/sessionAvatar';

/**
 * The records that the store holds. They were decrypted, loaded or computed on this device, and are never sent in this
 * form.
 */

/** Token usage as the transcript last told it. */
export interface UsageData {
    inputTokens: number;
    outputTokens: number;
    cacheCreation: number;
    cacheRead: number;
    /** Everything that went into the model: input and both caches, without the output. */
    contextSize: number;
    contextWindow?: number;
    /** When the record it came from was written. */
    timestamp: number;
}

/** The fields of a session that its user chooses and that its record holds for all devices. */
export type AgentModeKey = 'permissionMode' | 'modelMode' | 'effortLevel';
/** Null clears a choice; an absent key leaves it alone. */
export type AgentModes = Partial<Record<AgentModeKey, string | null>>;
/**
 * Why a mode has changed. `chosen`: the user chose it. `against an answer`: the user chose it after allowing the agent
 * to leave its plan, and another phone may still set the mode of that answer. `following`: it only follows an answer,
 * and yields to any newer record in which somebody may have chosen a mode.
 */
export type ModeMeaning = 'chosen' | 'against an answer' | 'following';
export interface UnwrittenMode {
    meaning: ModeMeaning;
    /**
     * The values that the session's record may hold until the mode is written. Any other value was chosen on another
     * device. For a mode that only follows, these are the choices made here before it that may still be on their way.
     * Not used in Kez sessions.
     */
    mayHold: readonly (string | null)[];
}
/** A Kez session also has a service tier. */
export type UnwrittenModes = Partial<Record<AgentModeKey | 'serviceTier', UnwrittenMode>>;

export interface Session {
    id: string;
    seq: number;
    createdAt: number;
    updatedAt: number;
    /** Whether the relay holds the session's agent for connected. The relay alone decides that, also for computers. */
    active: boolean;
    activeAt: number;
    /** Null when it could not be decrypted or read. */
    metadata: Metadata | null;
    metadataVersion: number;
    /** The empty record when there is none or it could not be read. */
    agentState: AgentState | null;
    agentStateVersion: number;
    /** Always false while the session is not active. */
    thinking: boolean;
    thinkingAt: number;
    /** "online" while the session is active, else when it last was. */
    presence: 'online' | number;
    /** Encrypted for the account. */
    dataEncryptionKey?: string | null;
    projectId?: string | null;
    /** When the relay last told which project the session belongs to, by the relay's clock. */
    projectUpdatedAt?: number;

    avatarDescriptor?: SessionAvatarDescriptor | null;
    avatarRevision?: number;
    avatarUpdateSeq?: number;
    avatar?: LoadedAvatar | null;

    draft?: string | null;
    draftUpdatedAt?: number | null;
    permissionMode?: string | null;
    /** For Kez sessions the provider's id and the model's id joined by a colon. */
    modelMode?: string | null;
    effortLevel?: string | null;
    serviceTier?: string | null;
    /** The `draftUpdatedAt` of the latest drafts that this device has written into the session's record. */
    ownDrafts?: readonly number[];
    /** The `draftUpdatedAt` of the draft that remained here when its text was sent. */
    sentDraftAt?: number | null;
    /**
     * Modes that were chosen here and are not in the session's record yet. Use the functions of `storage/pushPending`.
     */
    unwrittenModes?: UnwrittenModes;
    /** How often the session's permission mode was set on this device. */
    modeChoices?: number;
    lastMessageSentAt?: number;
    /**
     * Since when the agent of an offline session is on its way to the relay. Absent as soon as the agent has arrived or
     * should have. See `expectAgents` of the store.
     */
    expectedSince?: number;
    /**
     * Since when, by this phone's clock, nobody has heard of the agent of an offline session. A record that says no more
     * that it has ended is a sign of its next one, and so is one that was written without a change: that is how a device
     * tells the others that it resumes the session (`isRunningOrResumed`). Absent if the record says that it has ended.
     */
    silentSince?: number;
    latestUsage?: UsageData | null;
    todos?: TodoItem[];
}

export interface Machine {
    id: string;
    seq: number;
    createdAt: number;
    updatedAt: number;
    active: boolean;
    activeAt: number;
    metadata: MachineMetadata | null;
    metadataVersion: number;
    /** Whatever the computer's background program last reported, unchecked. */
    daemonState: unknown;
    daemonStateVersion: number;
}

export interface Project {
    id: string;
    externalId: string;
    name: string;
    kind: string | null;
    metadataVersion: number;
    /** Null until the picture is loaded. */
    avatar: LoadedAvatar | null;
    createdAt: number;
    updatedAt: number;
}

/** A document of the user. */
export interface Artifact {
    id: string;
    /** Null when there is none or the header could not be read. */
    title: string | null;
    /** The linked sessions. Their form has not been checked. */
    sessions?: unknown;
    draft?: boolean;
    /** Absent until it is loaded and decrypted, null when it is empty. */
    body?: string | null;
    headerVersion: number;
    bodyVersion?: number;
    seq: number;
    createdAt: number;
    updatedAt: number;
    isDecrypted: boolean;
}

/** What git says of the folder in which a session works. */
export interface GitStatus {
    /** Null for a detached head and before the first commit. */
    branch: string | null;
    isDirty: boolean;
    modifiedCount: number;
    untrackedCount: number;
    stagedCount: number;
    stagedLinesAdded: number;
    stagedLinesRemoved: number;
    unstagedLinesAdded: number;
    unstagedLinesRemoved: number;
    /** Staged and unstaged together. */
    linesAdded: number;
    linesRemoved: number;
    linesChanged: number;
    lastUpdatedAt: number;
    upstreamBranch?: string | null;
    aheadCount?: number;
    behindCount?: number;
    stashCount?: number;
}

export interface ProjectFile {
    fileName: string;
    /** The folders above it. */
    filePath: string;
    fullPath: string;
}

export interface GitFileStatus extends ProjectFile {
    status: 'modified' | 'added' | 'deleted' | 'renamed' | 'untracked';
    isStaged: boolean;
    linesAdded: number;
    linesRemoved: number;
    /** Where a renamed or copied file comes from. */
    oldPath?: string;
    /** For a staged file that was changed again: all its changed lines since the last commit. */
    sinceCommit?: { added: number; removed: number };
    /** The file was deleted in git's index, but still exists in the folder. */
    isWrittenAnew?: true;
}

/** A file that is changed both in the index and in the folder stands in both lists. */
export interface GitStatusFiles {
    stagedFiles: GitFileStatus[];
    unstagedFiles: GitFileStatus[];
    branch: string | null;
    totalStaged: number;
    totalUnstaged: number;
}

export interface ProjectFiles {
    files: ProjectFile[];
    fetchedAt: number;
}

/** A file that was opened in a session. */
export interface FileCacheEntry {
    content: string;
    diff: string | null;
    isBinary: boolean;
    cachedAt: number;
}

/** Whether the relay asks for a newer app, and where to get it. Null while nobody knows. */
export type NativeUpdateStatus = null | { available: false } | { available: true; updateUrl: string };
