import { vi } from 'vitest';
import { encodeBase64 } from '@/encryption/base64';
import { Encryption } from '@/encryption/encryption';
import type { AppLifecycleState } from '@/platform/app/appLifecycle.types';
import type { LocalNotification } from '@/platform/notifications/localNotifications.types';
import { InvalidateSync } from '@/utils/async/loops';
import { systemClock } from '@/utils/async/time';
import { Listeners } from '@/utils/listeners';
import type { ApiMessage } from '@/wire/messages';
import type { Session } from '../../records';
import type { Credentials } from '../../relay/credentials';
import { getServerUrl } from '../../relay/serverConfig';
import { clearPersistence, type UnsentMessage } from '../../storage/persistence';
import type { Settings } from '../../storage/settings/settings';
import type { SocketStatus } from '../../storage/slices/connectionSlice';
import { createStorage } from '../../storage/storage';
import type { StorageState } from '../../storage/storageState';
import { sampleMetadata, sampleSession } from '../../storage/testing/sampleRecords';
import { closeEngine, createEngine } from '../createEngine';
import type { EngineContext } from '../engineContext';
import type { ApiUpdate } from '../updates/apiTypes';
import { handleUpdate } from '../updates/handleUpdate';

interface PlayedRequest {
    method: string;
    /** The path with its query. */
    path: string;
    headers: Headers;
    // biome-ignore lint/suspicious/noExplicitAny: tests read bodies as they come
    body: any;
    signal?: AbortSignal | null;
}

type Answer = (request: PlayedRequest) => unknown;

/**
 * For tests: an engine with a store of its own, whose phone and relay are played by the test. Requests are answered by
 * `answers`, by method and path without the query. A `Response` is passed on, anything else is sent as JSON.
 */
export class PlayedEngine {
    readonly credentials: Credentials = {
        token: `e30.${encodeBase64(new TextEncoder().encode('{"sub":"ada"}'), 'base64url')}.signature`,
        secret: encodeBase64(new Uint8Array(32).fill(7), 'base64url'),
    };
    readonly answers: Record<string, Answer> = {};
    readonly requests: PlayedRequest[] = [];
    readonly alerts: string[] = [];
    /** The notifications that are shown or scheduled. */
    readonly notifications = new Map<string, LocalNotification>();
    /** What the socket was told and asked, in order. */
    readonly socketCalls: string[] = [];
    readonly operations = {
        setAgentModes: vi.fn(),
        releaseSpawnedSession: vi.fn(),
        storeTyped: vi.fn(),
        takeOutOfDraft: vi.fn(),
        clearKezComposer: vi.fn(),
        gitStatus: {
            refresh: vi.fn(async () => {}),
            getSync: () => new InvalidateSync(this.operations.gitStatus.refresh),
            follow: vi.fn(),
            followTool: vi.fn(),
            clearForSession: vi.fn(),
        },
    };
    /** Whether the relay answers the small call that tells whether all its news have arrived. */
    answersSmallCalls = true;
    /** Plays a change of the connection's status. */
    setSocketStatus: (status: SocketStatus) => void = () => {};
    savedSettings: Partial<Settings> = {};
    readonly engine: EngineContext;
    private appState: AppLifecycleState = 'active';
    private readonly lifecycle = new Listeners<[AppLifecycleState]>();
    private readonly handlers = new Map<string, (payload: unknown) => void>();
    private reconnected: () => void = () => {};
    private seq = 100;

    constructor(
        pendingSettings: Partial<Settings> = {},
        /** The unsent messages that the phone stores. Pass those of an earlier engine to play a restart. */
        public unsentMessages: readonly UnsentMessage[] = [],
    ) {
        vi.stubGlobal('fetch', (url: string, init: RequestInit) => this.answer(url, init));
        // The phone holds nothing from an earlier run but what the test says.
        clearPersistence();
        this.engine = createEngine({
            storage: createStorage(),
            clock: systemClock,
            lifecycle: {
                current: () => this.appState,
                subscribe: this.lifecycle.subscribe,
            },
            socket: {
                initialize: () => this.socketCalls.push('initialize'),
                disconnect: () => this.socketCalls.push('disconnect'),
                heardAllWithin: async () => {
                    this.socketCalls.push('heard all?');
                    return this.answersSmallCalls;
                },
                sendAppState: (state) => this.socketCalls.push(`app-state ${state}`),
                onMessage: (event, handler) => {
                    this.handlers.set(event, handler);
                    return () => this.handlers.delete(event);
                },
                onReconnected: (listener) => {
                    this.reconnected = listener;
                    return () => {};
                },
                onStatusChange: (listener: (status: SocketStatus) => void) => {
                    this.setSocketStatus = listener;
                    listener('connecting');
                    return () => {};
                },
            },
            notifications: {
                schedule: async (notification) => void this.notifications.set(notification.name, notification),
                cancel: async (name) => void this.notifications.delete(name),
            },
            keepAlive: { syncWithSetting: vi.fn(async () => {}), installAppStateGuard: vi.fn() },
            alert: (title, message) => this.alerts.push(`${title}: ${message}`),
            operations: this.operations,
            pendingSettings: {
                load: () => pendingSettings,
                save: (changes) => {
                    this.savedSettings = changes;
                },
            },
            unsentStore: {
                load: () => this.unsentMessages,
                save: (messages) => {
                    this.unsentMessages = messages;
                },
            },
        });
    }

    /** Signed in and connected, without the start's requests. */
    static async signedIn(...stored: ConstructorParameters<typeof PlayedEngine>): Promise<PlayedEngine> {
        const played = new PlayedEngine(...stored);
        const encryption = await Encryption.create(new Uint8Array(32).fill(7));
        const { credentials } = played;
        played.engine.account = { server: getServerUrl(), credentials, encryption, serverID: 'ada' };
        played.state.setSocketStatus('connected');
        return played;
    }

    get state(): StorageState {
        return this.engine.storage.getState();
    }

    get encryption(): Encryption {
        return this.engine.account!.encryption;
    }

    /** The requests so far, as "GET /v1/sessions". */
    get asked(): string[] {
        return this.requests.map(({ method, path }) => `${method} ${path}`);
    }

    /** The relay pushes a change. */
    push(body: ApiUpdate, { seq = ++this.seq, createdAt = 5_000 } = {}): Promise<void> {
        return handleUpdate(this.engine, { id: `u${seq}`, seq, createdAt, body });
    }

    /** A session as the relay lists it, sealed with the account's own key. */
    async listed({ metadata, agentState, ...fields }: Partial<Session> & Record<string, unknown> = {}) {
        const { metadata: _, agentState: __, presence, thinking, thinkingAt, ...entry } = sampleSession();
        return {
            ...entry,
            dataEncryptionKey: null,
            metadata: await this.encryption.encryptRaw(metadata ?? sampleMetadata()),
            agentState: agentState ? await this.encryption.encryptRaw(agentState) : null,
            ...fields,
        };
    }

    /** A message as the relay stores it. */
    async stored(seq: number, record: unknown, fields: Partial<ApiMessage> = {}): Promise<ApiMessage> {
        const content = { t: 'encrypted' as const, c: await this.encryption.encryptRaw(record) };
        const time = seq * 1_000;
        return { id: `m${seq}`, seq, localId: null, content, createdAt: time, updatedAt: time, ...fields };
    }

    /** Puts sessions into the store, and their keys into the key ring. */
    async hold(...sessions: Session[]): Promise<void> {
        await this.encryption.initializeSessions(sessions.map(({ id }) => [id, null]));
        this.state.applySessions(sessions);
    }

    /** Plays an event of the socket. */
    receive(event: 'update' | 'ephemeral', payload: unknown): void {
        this.handlers.get(event)?.(payload);
    }

    reconnect(): void {
        this.reconnected();
    }

    setAppState(state: AppLifecycleState): void {
        this.appState = state;
        this.lifecycle.tell(state);
    }

    close(): void {
        closeEngine(this.engine);
    }

    private async answer(url: string, init: RequestInit): Promise<Response> {
        const { pathname, search } = new URL(url);
        const method = init.method ?? 'GET';
        const body = typeof init.body === 'string' ? JSON.parse(init.body) : init.body;
        const headers = new Headers(init.headers);
        const request: PlayedRequest = { method, path: pathname + search, headers, body, signal: init.signal };
        this.requests.push(request);
        const answer = this.answers[`${method} ${pathname}`];
        const cancelled = new Promise<never>((_resolve, reject) => {
            init.signal?.addEventListener('abort', () => reject(new DOMException('Aborted', 'AbortError')));
        });
        cancelled.catch(() => {});
        const value = await Promise.race([answer ? answer(request) : new Response('', { status: 404 }), cancelled]);
        return value instanceof Response ? value : Response.json(value);
    }
}
