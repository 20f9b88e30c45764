/**
 * The records that the development relay shares with the simulated computers, which live in the same process.
 * The relay stores and passes on ciphertext, which only computers and the app can open.
 */

import type { z } from 'zod';
import type { FeedEntrySchema } from '@/wire/feed';
import type { SessionAvatarDescriptor } from '@/wire/sessionAvatar';

/** Standard base64 with padding, as in every binary JSON field. */
export type Base64 = string;
/** Base64 of something that the relay cannot read. */
export type Sealed = Base64;

export interface RelayOptions {
    /** 0 or missing means any free port. If the port is taken, `startRelay` rejects with `PortTakenError`. */
    port?: number;
    /** Whether a dropped socket gets the events that it missed (the default), or starts anew. */
    recovery?: boolean;
    /** Serves `/dev/…`, by which a person drives the fault switches over HTTP. */
    control?: boolean;
    /** With `control`, `POST /dev/command {line}` plays a line for the simulated computer. */
    runCommand?: (line: string) => Promise<string>;
    /** Signs the tokens. With the same secret at the next start, phones and computers stay signed in. */
    tokenSecret?: string;
    /** For tests that need the same times and ids at every run. */
    now?: () => number;
    newId?: () => string;
    /** How soon a silent connection counts as lost. */
    heartbeat?: { intervalMs: number; timeoutMs: number };
    /**
     * Who sends more than this at once, a phone or a computer, loses the connection. 1 MB if missing.
     */
    mostEventBytes?: number;
    /** One line for each thing worth telling a person. Never holds tokens or content. */
    log?: (line: string) => void;
}

export type AppState = 'active' | 'background';

export interface AccountListener {
    /** New messages from a phone, in order. Not called for messages that a computer appends. */
    messagesPosted?(sessionId: string, messages: StoredMessage[]): void;
    /** A phone wrote session metadata: new mode, model, draft. */
    sessionMetadataWritten?(session: SessionEntry): void;
    machineMetadataWritten?(machine: MachineEntry): void;
    /** The relay has already set the session inactive. It is up to its computer to write `lifecycleState`. */
    sessionArchived?(sessionId: string): void;
    sessionDeleted?(sessionId: string): void;
    machineDeleted?(machineId: string): void;
}

/** The result of a compare-and-set. A mismatch carries the stored version and value. */
export type WriteResult<Value> =
    { result: 'success'; version: number } | { result: 'version-mismatch'; version: number; value: Value };

/** Answers calls to one machine or session. `name` is the method without the id before it. */
export type CallHandler = (name: string, params: Sealed) => Promise<CallAnswer>;
export type CallAnswer = { ok: true; result: Sealed } | { ok: false; error?: string };

/** What machines and sessions have in common. */
export interface LiveEntry {
    id: string;
    seq: number;
    createdAt: number;
    updatedAt: number;
    active: boolean;
    activeAt: number;
    metadata: Sealed;
    metadataVersion: number;
    dataEncryptionKey: Base64 | null;
}

export interface MachineEntry extends LiveEntry {
    daemonState: Sealed | null;
    daemonStateVersion: number;
}

export interface NewMachine {
    id: string;
    metadata: Sealed;
    daemonState?: Sealed | null;
    dataEncryptionKey: Base64 | null;
}

export interface SessionEntry extends LiveEntry {
    agentState: Sealed | null;
    agentStateVersion: number;
    avatar?: SessionAvatarDescriptor | null;
    avatarVersion?: number;
    projectId?: string | null;
}

export interface NewSession {
    /** If missing, the relay chooses an id. */
    id?: string;
    metadata: Sealed;
    agentState?: Sealed | null;
    dataEncryptionKey: Base64 | null;
    projectId?: string | null;
    /** Missing means false: a new session is inactive until its agent gives a sign of life. */
    active?: boolean;
    /** For a session that began in the past. Missing means now. */
    createdAt?: number;
    updatedAt?: number;
}

export interface StoredMessage {
    id: string;
    /** From 1 within the session, without gaps. */
    seq: number;
    localId: string | null;
    content: { t: 'encrypted'; c: Sealed };
    createdAt: number;
    updatedAt: number;
}

export interface NewMessage {
    content: Sealed;
    /** If a message with this `localId` is already stored, nothing is added and that message is returned. */
    localId?: string | null;
    createdAt?: number;
}

export interface ProjectEntry {
    id: string;
    externalId: string;
    metadata: Sealed;
    metadataVersion: number;
    dataEncryptionKey: Base64 | null;
    avatar: SessionAvatarDescriptor | null;
    createdAt: number;
    updatedAt: number;
    seq: number;
}

export interface ArtifactEntry {
    id: string;
    header: Sealed;
    headerVersion: number;
    body: Sealed;
    bodyVersion: number;
    dataEncryptionKey: Base64;
    seq: number;
    createdAt: number;
    updatedAt: number;
}

/** A notice without the counter that the app adds. */
export type FeedItem = z.infer<typeof FeedEntrySchema>;

export interface PushNotification {
    title: string;
    body: string;
    /** `{url}` or `{sessionId}` lets a tap open the session. */
    data?: Record<string, unknown>;
}

/**
 * A fault switch. `at` says where it acts: a path as the routes write it (`/v1/sessions/{id}/archive`, also with the
 * method in front), a socket event, an update's `t`, or the name of a remote call (`bash`, `<id>:bash`); `*` is
 * everywhere. Without `times` the switch stays on until it is turned off.
 */
export type Fault = { at: string; times?: number } & (
    | { kind: 'delay'; ms: number }
    | { kind: 'status'; status: number | 'refused' | 'notJson'; text?: string }
    /** The work is done, then the connection drops without an answer. */
    | { kind: 'lostAnswer' }
    /** Another client's write comes first, so that the version no longer fits. */
    | { kind: 'conflict' }
    /** The call is refused: `result` becomes the answer's `result` or `error`, and `text` is shown to the user. */
    | { kind: 'refusal'; result: string; text?: string }
    /** The relay plays "never" and "notOk". The others change encrypted content, so the computer plays them. */
    | { kind: 'callAnswer'; answer: 'never' | 'notOk' | 'wrongKey' | 'null' | 'wrongShape'; text?: string }
    /** "refuse" rejects new connections; the others act at once on the open ones. `at` is an account id or `*`. */
    | {
          kind: 'connection';
          action: 'drop' | 'dropAndRecover' | 'dropWithoutRecovery' | 'disconnect' | 'silence' | 'refuse';
      }
    | { kind: 'updates'; change: 'twice' | 'outOfOrder' | 'missing' | 'delayed' | 'unknownKind'; ms?: number }
    /** A list is answered without any entries, or without the entry of this id. */
    | { kind: 'list'; change: 'empty' | { without: string } }
    | { kind: 'transfer'; change: 'putSecondPort' | 'formPost' | 'wrongRef' | { size: number } }
);
export type FaultKind = Fault['kind'];

export type RecordChanger = (record: {
    accountId: string;
    kind: 'settings' | 'sessionMetadata' | 'machineMetadata' | 'artifactHeader' | 'artifactBody';
    id: string;
    value: Sealed | null;
}) => Promise<Sealed | undefined>;
