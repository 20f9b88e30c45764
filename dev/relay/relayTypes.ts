/**
 * The seam between the development relay and the simulated computers that live in the same process.
 * The relay stores and passes on ciphertext; only computers and the app can open it.
 */

import type { z } from 'zod';
import type { Profile } from '@/sync/storage/profile';
import type { FeedBody, FeedEntrySchema } from '@/wire/feed';
import type { SessionAvatarDescriptor } from '@/wire/sessionAvatar';
import type { RelationshipStatus } from '@/wire/users';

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

export interface Relay {
    /** `http://127.0.0.1:<port>`, without a slash at the end. */
    readonly url: string;
    readonly port: number;
    readonly accounts: RelayAccounts;
    readonly pairing: RelayPairing;
    readonly linking: RelayLinking;
    readonly faults: RelayFaults;
    /** Tells apps that start from now on that they are outdated, or null that they are not. */
    offerUpdate(storeUrl: string | null): void;
    close(): Promise<void>;
}

export interface RelayAccounts {
    /** The account of an Ed25519 public key; an unknown key creates one, as the first sign-in does. */
    open(publicKey: Base64): RelayAccount;
    get(accountId: string): RelayAccount | undefined;
    byToken(token: string): RelayAccount | undefined;
    all(): RelayAccount[];
}

/** Everything that one account holds. A paired computer gets it by `accounts.byToken(token)`. */
export interface RelayAccount {
    readonly id: string;
    readonly token: string;
    readonly machines: RelayMachines;
    readonly sessions: RelaySessions;
    readonly attachments: RelayAttachments;
    readonly settings: RelaySettings;
    readonly profile: RelayProfile;
    readonly projects: RelayProjects;
    readonly artifacts: RelayArtifacts;
    readonly friends: RelayFriends;
    readonly feed: RelayFeed;
    readonly usage: RelayUsage;
    readonly notifications: RelayNotifications;
    /** Tells what the app did. Returns the way to stop listening. */
    listen(listener: AccountListener): () => void;
    /** Sends an ephemeral that no stored record stands behind ("usage", "session-event"). */
    sendEphemeral(ephemeral: { type: string; [field: string]: unknown }): void;
    /** Sockets of this account that are connected now. */
    connections(): { appState: AppState }[];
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
    /** Phones keep the first key of an id, so a computer that returns brings the same one. */
    dataEncryptionKey: Base64 | null;
    /** Missing means true. */
    active?: boolean;
}

export interface RelayMachines {
    /** Pushes "new-machine". A known id takes the new values under raised versions. */
    register(machine: NewMachine): MachineEntry;
    get(machineId: string): MachineEntry | undefined;
    list(): MachineEntry[];
    /** Without `expectedVersion` the write always wins. Pushes "update-machine". */
    writeMetadata(machineId: string, value: Sealed, expectedVersion?: number): WriteResult<Sealed>;
    writeDaemonState(machineId: string, value: Sealed, expectedVersion?: number): WriteResult<Sealed | null>;
    /** Sends "machine-activity". */
    setActive(machineId: string, active: boolean): void;
    /** Pushes "delete-machine". */
    remove(machineId: string): void;
    /** Calls for this machine go to the handler until the returned function is called; then it counts as not connected. */
    serve(machineId: string, handler: CallHandler): () => void;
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
    /** Missing means true. */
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

export interface RelaySessions {
    /** Pushes "new-session" and sends "activity". */
    create(session: NewSession): SessionEntry;
    get(sessionId: string): SessionEntry | undefined;
    list(): SessionEntry[];
    /** Without `expectedVersion` the write always wins. Pushes "update-session". */
    writeMetadata(sessionId: string, value: Sealed, expectedVersion?: number): WriteResult<Sealed>;
    writeAgentState(sessionId: string, value: Sealed | null, expectedVersion?: number): WriteResult<Sealed | null>;
    setProject(sessionId: string, projectId: string | null): void;
    /** Pushes the new descriptor; `picture` is what its download answers. Null removes the picture. */
    setAvatar(sessionId: string, avatar: { preview: Sealed; picture: Uint8Array } | null): void;
    /** Sends "activity". */
    setActivity(sessionId: string, activity: { active: boolean; thinking: boolean }): void;
    /** Stores in order and pushes one "new-message" each. `silent` fills long histories without pushes. */
    append(sessionId: string, messages: NewMessage[], options?: { silent?: boolean }): StoredMessage[];
    messages(sessionId: string): readonly StoredMessage[];
    /** Pushes "delete-session". */
    remove(sessionId: string): void;
    serve(sessionId: string, handler: CallHandler): () => void;
}

export interface RelayAttachments {
    /** Keeps a sealed blob for this session and gives the `ref` for its file record. */
    store(sessionId: string, blob: Uint8Array): string;
    read(sessionId: string, ref: string): Uint8Array | undefined;
}

export interface RelaySettings {
    read(): { settings: Sealed | null; settingsVersion: number };
    /** Pushes "update-account". */
    write(settings: Sealed | null, expectedVersion?: number): WriteResult<Sealed | null>;
}

export interface RelayProfile {
    read(): Profile;
    /** Pushes "update-account" with what changed (services are only in the next profile). */
    write(changes: Partial<Omit<Profile, 'id' | 'timestamp'>>): void;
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

export interface RelayProjects {
    /** Creates it or takes the new values under raised versions; pushes "new-project" or "update-project". */
    put(project: {
        id: string;
        externalId: string;
        metadata: Sealed;
        dataEncryptionKey: Base64 | null;
        avatar?: { preview: Sealed; picture: Uint8Array } | null;
    }): ProjectEntry;
    get(projectId: string): ProjectEntry | undefined;
    remove(projectId: string): void;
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

export interface RelayArtifacts {
    create(artifact: Pick<ArtifactEntry, 'id' | 'header' | 'body' | 'dataEncryptionKey'>): ArtifactEntry;
    get(artifactId: string): ArtifactEntry | undefined;
    list(): ArtifactEntry[];
    /** Always wins; pushes "update-artifact". */
    write(artifactId: string, changes: { header?: Sealed; body?: Sealed }): ArtifactEntry;
    remove(artifactId: string): void;
}

export interface RelayFriends {
    /** Asks the other account, or accepts its request. Both must have GitHub connected. */
    add(otherAccountId: string): RelationshipStatus;
    /** Ends the friendship, refuses or withdraws. */
    remove(otherAccountId: string): RelationshipStatus;
    status(otherAccountId: string): RelationshipStatus;
}

/** A notice without the counter that the app adds. */
export type FeedItem = z.infer<typeof FeedEntrySchema>;

export interface RelayFeed {
    /** Pushes "new-feed-post". An item with the same `repeatKey` replaces the older one. */
    post(body: FeedBody, options?: { repeatKey?: string; createdAt?: number }): FeedItem;
    list(): readonly FeedItem[];
}

export interface RelayUsage {
    /** `at` in milliseconds, `cost` in dollars. */
    add(...rows: { at: number; sessionId?: string; model: string; tokens: number; cost: number }[]): void;
}

export interface PushNotification {
    title: string;
    body: string;
    /** `{url}` or `{sessionId}` lets a tap open the session. */
    data?: Record<string, unknown>;
}

export interface RelayNotifications {
    register(token: string, provider: 'expo' | 'huawei'): void;
    /** Sends to every registered push token, unless the app is in front somewhere. Answers the tokens it went to. */
    send(notification: PushNotification): string[];
    /** What was sent, the oldest first. */
    sent(): readonly (PushNotification & { tokens: string[]; at: number })[];
    onSent(listener: (notification: PushNotification & { tokens: string[] }) => void): () => void;
}

/** The daemon's side of pairing. The app sees the request under `jorvi://terminal?<key>`. */
export interface RelayPairing {
    /** Opens the request and waits until a phone has answered. */
    request(daemon: { publicKey: Base64; supportsV2: boolean }): PairingRequest;
}

export interface PairingRequest {
    /** `response` is sealed for the daemon's key: the account secret, or 0x00 and the content public key. */
    readonly answered: Promise<{ token: string; response: Base64 }>;
    /** Forgets the request, as after a time-out: the app reads "not_found". `answered` stays open for ever. */
    expire(): void;
}

/** A new phone that asks an account by QR code. Either side can be played here. */
export interface RelayLinking {
    /** Registers the wish, or reads what came of it. */
    ask(publicKey: Base64): { state: 'requested' } | { state: 'authorized'; token: string; response: Base64 };
    /** Answers as the signed-in phone of this account does. False when nobody asked under this key. */
    answer(account: RelayAccount, publicKey: Base64, response: Base64): boolean;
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

export interface RelayFaults {
    /** Turns a switch on. Returns the way to turn this one off. */
    set(fault: Fault): () => void;
    clear(): void;
    list(): readonly Fault[];
    /** Finds the switch of this kind for any of these names and counts it down. Computers use it for their own part. */
    take<Kind extends FaultKind>(kind: Kind, ...names: string[]): Extract<Fault, { kind: Kind }> | undefined;
    /**
     * "conflict" needs a record that has truly changed, and the relay cannot seal one: whoever holds the key
     * gives it here. Undefined leaves it to the next; without anybody the same content gets the new version.
     */
    onConflict(change: RecordChanger): () => void;
}

export type RecordChanger = (record: {
    accountId: string;
    kind: 'settings' | 'sessionMetadata' | 'machineMetadata' | 'artifactHeader' | 'artifactBody';
    id: string;
    value: Sealed | null;
}) => Promise<Sealed | undefined>;
