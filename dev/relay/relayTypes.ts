/**
 * The records that the development relay shares with the simulated computers, which live in the same process.
 * It stores and passes on ciphertext; only computers and the app can open it.
 */

import type { z } from 'zod';
import type { FeedEntrySchema } from '@/wire/feed';
import type { SessionAvatarDescriptor } from '@/wire/sessionAvatar';

/** Standard base64 with padding, as every binary JSON field. */
export type Base64 = string;
/** Base64 of something that the relay cannot read. */
export type Sealed = Base64;

export interface RelayOptions {
    /** 0 or missing takes any free port. A taken one rejects with `PortTakenError`. */
    port?: number;
    /** Whether a dropped socket gets the events that it missed (the default), or starts anew. */
    recovery?: boolean;
    /** Serves `/dev/…`, by which a person drives the fault switches over HTTP. */
    control?: boolean;
    /** With `control`, `POST /dev/command {line}` plays a line for the simulated computer. */
    runCommand?: (line: string) => Promise<string>;
    /** Signs the tokens. The same one at the next start keeps phones and computers signed in. */
    tokenSecret?: string;
    /** For tests that need the same times and ids at every run. */
    now?: () => number;
    newId?: () => string;
    /** How soon a silent connection counts as lost. */
    heartbeat?: { intervalMs: number; timeoutMs: number };
    /** One line for each thing worth telling a person. Never holds tokens or content. */
    log?: (line: string) => void;
}

export type AppState = 'active' | 'background';

export interface AccountListener {
    /** New messages from a phone, in order. Those that a computer appends are not told. */
    messagesPosted?(sessionId: string, messages: StoredMessage[]): void;
    /** A phone wrote session metadata: new mode, model, draft. */
    sessionMetadataWritten?(session: SessionEntry): void;
    machineMetadataWritten?(machine: MachineEntry): void;
    /** The relay has set the session inactive already; a connected computer writes `lifecycleState`. */
    sessionArchived?(sessionId: string): void;
    sessionDeleted?(sessionId: string): void;
    machineDeleted?(machineId: string): void;
}

/** A compare-and-set: a mismatch carries what is stored now. */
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
    /** Missing lets the relay choose. */
    id?: string;
    metadata: Sealed;
    agentState?: Sealed | null;
    dataEncryptionKey: Base64 | null;
    projectId?: string | null;
    /** Missing means false: a new session is away until its agent gives a sign of life. */
    active?: boolean;
    /** For histories that began before today. */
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
    /** A known one answers the stored message and stores nothing. */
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
 * One switch. `at` is a path as the routes write it (`/v1/sessions/{id}/archive`, also with the method in front),
 * a socket event, an update's `t`, or the name of a remote call (`bash`, `<id>:bash`); `*` is everything.
 * `times` missing means until it is turned off.
 */
export type Fault = { at: string; times?: number } & (
    | { kind: 'delay'; ms: number }
    | { kind: 'status'; status: number | 'refused' | 'notJson'; text?: string }
    /** The work is done, then the connection drops without an answer. */
    | { kind: 'lostAnswer' }
    /** Another client's write comes first, so that the version no longer fits. */
    | { kind: 'conflict' }
    /** `result` or `error` of the answer, with a text for the user. */
    | { kind: 'refusal'; result: string; text?: string }
    /** The relay plays "never" and "notOk"; what lies inside the seal is up to the computer (`faults.take`). */
    | { kind: 'callAnswer'; answer: 'never' | 'notOk' | 'wrongKey' | 'null' | 'wrongShape'; text?: string }
    /** All but "refuse" act at once on the open sockets; "refuse" counts handshakes. `at` is an account id or `*`. */
    | {
          kind: 'connection';
          action: 'drop' | 'dropAndRecover' | 'dropWithoutRecovery' | 'disconnect' | 'silence' | 'refuse';
      }
    | { kind: 'updates'; change: 'twice' | 'outOfOrder' | 'missing' | 'delayed' | 'unknownKind'; ms?: number }
    /** Of a list answer: nothing at all, or all but one record. */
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
