import { t } from '@/text/t';
import { type Clock, retryNow, systemClock } from '@/utils/async/time';
import { errorMessage } from '@/utils/errors/errorMessage';
import type { SocketStatus } from '../../storage/slices/connectionSlice';
import { getCurrentAppState, getJorviClientId } from '../clientIdentity';
import type { Credentials } from '../credentials';
import type { HttpAnswer } from '../httpAnswer';
import { sendToRelay } from '../relayCall';
import {
    closeSilently,
    connectNow,
    FIRST_RECONNECT_MS,
    isOpen,
    LONGEST_RECONNECT_MS,
    openRelayConnection,
    type RelayConnection,
} from './relayConnection';

/** Seals what goes to one session or computer, and opens what comes back. */
interface RecordCipher {
    encryptRaw(value: unknown): Promise<string>;
    /** Null if the text cannot be decrypted. */
    decryptRaw(text: string): Promise<unknown>;
}

export interface CallKeys {
    getSessionEncryption(sessionId: string): RecordCipher | null;
    getMachineEncryption(machineId: string): RecordCipher | null;
}

interface SocketClientConfig {
    endpoint: string;
    token: string;
}

interface CallAnswer {
    ok?: boolean;
    result?: string;
    error?: string;
}

export const CALL_TIMEOUT_MS = 50_000;

/** The relay refuses it by itself, and at once: no computer serves this id. */
const CALL_TO_NOBODY = { method: 'nobody:hello', params: '' };
/** If a press has no answer by then, the client asks whether the line still lives. */
export const DOUBT_AFTER_MS = 3_000;
const PROMPT_MS = 1_000;
/** A connection that brings nothing for so long, not even the answer to that question, is replaced. */
const SILENCE_MS = 10_000;
/** A longer text keeps a slow line busy for a while. */
const LONG_TEXT = 65_536;

const defaults = {
    open: openRelayConnection,
    clock: systemClock as Clock,
    fetch: (url: string, init: RequestInit) => fetch(url, init),
    callTimeoutMs: CALL_TIMEOUT_MS,
    isVerbose: () => false,
};

/** A long answer on a slow line holds up all others, so until it is there silence says nothing about the line. */
export type Reading = 'briefly' | 'at length';

/** How to wait for a call's answer, if the usual way is not right for it. */
interface Patience {
    /** How long to wait for the answer. */
    answerMs?: number;
    /**
     * How long to wait for a connection, for a call that a person has just asked for. If there is none, the error names
     * the connection and not the computer.
     */
    lineMs?: number;
    /**
     * Set for a call that only reads. Any other is taken for a person's press, and puts the line in doubt if it has no
     * answer after a while.
     */
    reads?: Reading;
}

/** No answer came. The computer may have done what it was asked for all the same. */
export class NoAnswerError extends Error {
    override readonly name = 'NoAnswerError';
}

/** There was no connection, so nothing was sent. */
export class NoLineError extends Error {
    override readonly name = 'NoLineError';
}

/** The app's live connection to the relay. Calls to sessions and computers are encrypted with their keys. */
export class SocketClient {
    private readonly environment: typeof defaults;
    private socket: RelayConnection | null = null;
    private config: SocketClientConfig | null = null;
    private keys: CallKeys | null = null;
    private status: SocketStatus = 'disconnected';
    private readonly handlers = new Map<string, (payload: unknown) => void>();
    private readonly reconnectedListeners = new Set<() => void>();
    private readonly statusListeners = new Set<(status: SocketStatus) => void>();
    /**
     * The reject functions of all exchanges that wait for an answer: closing the connection must not leave any of them
     * waiting.
     */
    private readonly exchanges = new Set<(error: Error) => void>();
    /** How many events and answers have arrived. */
    private arrivals = 0;
    private longCalls = 0;
    /**
     * Doubles with each connection that is replaced, until one answers promptly: what seemed dead may only have been
     * slow.
     */
    private silenceMs = SILENCE_MS;
    private reconnectTimer: unknown = null;
    private reconnectDelay = FIRST_RECONNECT_MS;
    private readCredentials: (() => Promise<Credentials | null>) | null = null;

    constructor(environment: Partial<typeof defaults> = {}) {
        this.environment = { ...defaults, ...environment };
    }

    initialize(config: SocketClientConfig, keys: CallKeys): void {
        this.config = { ...config };
        this.keys = keys;
        this.connect();
    }

    connect(): void {
        if (!this.config || this.socket) return;
        this.updateStatus('connecting');
        this.socket = this.environment.open(this.config.endpoint, () => ({
            token: this.config?.token,
            clientType: 'user-scoped',
            jorviClient: getJorviClientId(),
            appState: getCurrentAppState(),
        }));
        this.install(this.socket);
    }

    disconnect(): void {
        const socket = this.socket;
        this.socket = null;
        this.environment.clock.clearTimeout(this.reconnectTimer);
        this.reconnectTimer = null;
        socket?.disconnect();
        for (const reject of [...this.exchanges]) reject(new Error('The connection was closed'));
        this.updateStatus('disconnected');
    }

    /** Switches to another token, and replaces an open connection. */
    updateToken(token: string): void {
        if (!this.config || this.config.token === token) return;
        this.config.token = token;
        if (!this.socket) return;
        this.disconnect();
        this.connect();
    }

    /** One handler per event name: a later one replaces it. */
    onMessage(event: string, handler: (payload: unknown) => void): () => void {
        this.handlers.set(event, handler);
        return () => this.offMessage(event);
    }

    /** Removes the event's only handler. The second parameter is ignored. */
    offMessage(event: string, _handler?: (payload: unknown) => void): void {
        this.handlers.delete(event);
    }

    /** Called on every connection that may have missed something, the very first included. */
    onReconnected(listener: () => void): () => void {
        this.reconnectedListeners.add(listener);
        return () => {
            this.reconnectedListeners.delete(listener);
        };
    }

    onStatusChange(listener: (status: SocketStatus) => void): () => void {
        this.statusListeners.add(listener);
        listener(this.status);
        return () => {
            this.statusListeners.delete(listener);
        };
    }

    /** Also connects at once if the app has just come back to the screen and the line has died meanwhile. */
    sendAppState(state: 'active' | 'background'): void {
        const { socket } = this;
        if (!socket) return;
        if (state === 'active' && this.status !== 'connecting' && !isOpen(socket)) {
            this.environment.clock.clearTimeout(this.reconnectTimer);
            this.reconnectTimer = null;
            connectNow(socket);
        }
        socket.emit('app-state', { state });
    }

    /** Returns whether there was a connection to send on. */
    send(event: string, data: unknown): boolean {
        this.socket?.emit(event, data);
        return this.socket !== null;
    }

    /**
     * Sends an event and waits for its acknowledgement. If the connection is lost before the event is sent, the event
     * waits for the next one. When a time limit runs out, such an event is not sent any more.
     */
    async emitWithAck<T = unknown>(event: string, data: unknown, timeoutMs?: number): Promise<T> {
        if (!this.socket) throw new Error('Socket not connected');
        const socket = timeoutMs ? this.socket.timeout(timeoutMs) : this.socket;
        return (await this.doubtedIfLate(this.untilClosed(socket.emitWithAck(event, data)))) as T;
    }

    /**
     * Resolves to the connection once it can send at once. A call that is handed to it earlier would wait in the
     * library until there is a connection again. On a phone that sleeps, whose timers stand still, this may be hours
     * after the press. So the limit is also checked by the clock.
     */
    connectedWithin(milliseconds: number): Promise<RelayConnection> {
        if (this.socket && isOpen(this.socket)) return Promise.resolve(this.socket);
        return new Promise((resolve, reject) => {
            const { clock } = this.environment;
            const deadline = clock.now() + milliseconds;
            const end = (settle: () => void) => {
                clock.clearTimeout(timer);
                this.statusListeners.delete(look);
                settle();
            };
            const giveUp = () => end(() => reject(new NoLineError(t('modals.serverUnreachable'))));
            const look = () => {
                const { socket } = this;
                if (clock.now() > deadline) giveUp();
                else if (socket && isOpen(socket)) end(() => resolve(socket));
            };
            const timer = clock.setTimeout(giveUp, milliseconds);
            this.statusListeners.add(look);
        });
    }

    /**
     * Resolves to whether everything has arrived that the relay has sent so far. Events and answers come in order on a
     * connection, so the answer to one small call tells. False if there is no connection in time, if it breaks
     * meanwhile, or if the answer takes longer. Then the line is watched further, and replaced if it turns out to be
     * dead.
     */
    async heardAllWithin(milliseconds: number): Promise<boolean> {
        const { clock, callTimeoutMs } = this.environment;
        const end = clock.now() + milliseconds;
        const socket = await this.connectedWithin(milliseconds).catch(() => null);
        if (!socket) return false;
        return new Promise((resolve) => {
            const timer = clock.setTimeout(() => resolve(false), end - clock.now());
            const stopWatching = this.replaceIfSilent(socket);
            const asked = socket.timeout(callTimeoutMs).emitWithAck('rpc-call', CALL_TO_NOBODY);
            void this.untilClosed(asked)
                // A phone that has slept meanwhile hears an answer of hours ago.
                .then(
                    () => resolve(clock.now() <= end),
                    () => resolve(false),
                )
                .finally(() => {
                    clock.clearTimeout(timer);
                    stopWatching();
                });
        });
    }

    async rpcCall(method: string, params: string, { answerMs, reads }: Patience = {}): Promise<CallAnswer> {
        if (!this.socket) throw new Error('Not connected to the server');
        const { clock, callTimeoutMs } = this.environment;
        const end = clock.now() + Math.min(callTimeoutMs, answerMs ?? callTimeoutMs);
        try {
            const socket = await this.connectedWithin(end - clock.now());
            const call = this.untilClosed(
                socket.timeout(Math.max(end - clock.now(), 1)).emitWithAck('rpc-call', { method, params }),
            );
            const isLong = reads === 'at length' || params.length > LONG_TEXT;
            const answer = isLong ? this.holdingUp(call) : reads ? call : this.doubtedIfLate(call);
            return ((await answer) ?? {}) as CallAnswer;
        } catch (error) {
            throw new NoAnswerError('The computer did not respond', { cause: error });
        }
    }

    /** Calls a session's method on its computer. Null is an answer that could not be read. */
    async sessionRPC<T = unknown>(
        sessionId: string,
        method: string,
        params: unknown,
        patience: Patience = {},
    ): Promise<T | null> {
        const cipher = this.keys?.getSessionEncryption(sessionId);
        if (!cipher) throw new Error(`Session encryption not found for ${sessionId}`);
        const sealed = await labelled('encrypting the request', () => cipher.encryptRaw(params));
        if (patience.lineMs !== undefined) await this.connectedWithin(patience.lineMs);
        const answer = await labelled('sending the request', () =>
            this.rpcCall(`${sessionId}:${method}`, sealed, patience),
        );
        const result = resultOf(answer);
        return (await labelled('reading the answer', () => cipher.decryptRaw(result))) as T | null;
    }

    /** Calls a computer's own method. Null is an answer that could not be read. */
    async machineRPC<T = unknown>(
        machineId: string,
        method: string,
        params: unknown,
        patience: Patience = {},
    ): Promise<T | null> {
        const cipher = this.keys?.getMachineEncryption(machineId);
        if (!cipher) throw new Error(`Machine encryption not found for ${machineId}`);
        const sealed = await cipher.encryptRaw(params);
        if (patience.lineMs !== undefined) await this.connectedWithin(patience.lineMs);
        const answer = await this.rpcCall(`${machineId}:${method}`, sealed, patience);
        return (await cipher.decryptRaw(resultOf(answer))) as T | null;
    }

    /**
     * From then on each request reads the stored credentials with this function, and fails once a logout has removed
     * them. Until then requests use the token of the connection.
     */
    readCredentialsWith(read: () => Promise<Credentials | null>): void {
        this.readCredentials = read;
    }

    /** An authorised request to the relay. The caller checks the status and tries again. */
    async request(path: string, init: RequestInit = {}): Promise<HttpAnswer> {
        if (!this.config) throw new Error('SyncSocket not initialized');
        const { endpoint } = this.config;
        const credentials = this.readCredentials ? await this.readCredentials() : this.config;
        if (!credentials) throw new Error('No authentication credentials');
        return sendToRelay(endpoint + path, { ...init, account: credentials, fetch: this.environment.fetch });
    }

    isVerboseLogging(): boolean {
        try {
            return this.environment.isVerbose();
        } catch {
            return false;
        }
    }

    private install(socket: RelayConnection): void {
        const whileCurrent =
            <Values extends unknown[]>(react: (...values: Values) => void) =>
            (...values: Values) => {
                if (socket === this.socket) react(...values);
            };
        const failed = (message: string) =>
            whileCurrent((error: unknown) => {
                if (this.isVerboseLogging()) console.error(message, error);
                this.updateStatus('error');
                this.reconnectUnlessActive(socket);
            });

        socket.on(
            'connect',
            whileCurrent(() => {
                if (this.isVerboseLogging()) {
                    console.log(`🔌 SyncSocket: Connected, recovered: ${socket.recovered}`);
                    console.log('🔌 SyncSocket: Socket ID:', socket.id);
                }
                this.reconnectDelay = FIRST_RECONNECT_MS;
                this.updateStatus('connected');
                if (!socket.recovered) for (const listener of [...this.reconnectedListeners]) guarded(listener);
                retryNow();
            }),
        );
        socket.on(
            'disconnect',
            whileCurrent((reason: unknown) => {
                if (this.isVerboseLogging()) console.log('🔌 SyncSocket: Disconnected', reason);
                this.updateStatus('disconnected');
                this.reconnectUnlessActive(socket);
            }),
        );
        socket.on('connect_error', failed('🔌 SyncSocket: Connection error'));
        socket.on('error', failed('🔌 SyncSocket: Error'));
        socket.onAny(
            whileCurrent((event: string, payload: unknown) => {
                this.arrivals++;
                if (this.isVerboseLogging()) {
                    const text = JSON.stringify(payload)?.slice(0, 200);
                    console.log(`📥 SyncSocket: Received event '${event}':`, text);
                }
                const handler = this.handlers.get(event);
                if (handler) guarded(() => handler(payload));
            }),
        );
    }

    /**
     * After a lost connection the library reconnects by itself, but not after the relay has closed or refused the
     * connection. A relay that restarts does so to all its phones at once, so each of them waits for a time of its own.
     */
    private reconnectUnlessActive(socket: RelayConnection): void {
        if (socket.active || this.reconnectTimer !== null) return;
        const wait = this.reconnectDelay * (1 - Math.random() / 2);
        this.reconnectTimer = this.environment.clock.setTimeout(() => {
            this.reconnectTimer = null;
            if (socket === this.socket) socket.connect();
        }, wait);
        this.reconnectDelay = Math.min(this.reconnectDelay * 2, LONGEST_RECONNECT_MS);
    }

    private updateStatus(status: SocketStatus): void {
        if (status === this.status) return;
        this.status = status;
        for (const listener of [...this.statusListeners]) guarded(() => listener(status));
    }

    private untilClosed<T>(exchange: Promise<T>): Promise<T> {
        const { clock } = this.environment;
        const askedAt = clock.now();
        return new Promise((resolve, reject) => {
            this.exchanges.add(reject);
            exchange
                .then((answer) => {
                    this.arrivals++;
                    if (clock.now() - askedAt <= PROMPT_MS) this.silenceMs = SILENCE_MS;
                    resolve(answer);
                }, reject)
                .finally(() => this.exchanges.delete(reject));
        });
    }

    private doubtedIfLate<T>(answer: Promise<T>): Promise<T> {
        const { clock } = this.environment;
        const timer = clock.setTimeout(() => void this.heardAllWithin(PROMPT_MS), DOUBT_AFTER_MS);
        return answer.finally(() => clock.clearTimeout(timer));
    }

    private holdingUp<T>(answer: Promise<T>): Promise<T> {
        this.longCalls++;
        return answer.finally(() => this.longCalls--);
    }

    /**
     * Replaces the connection once nothing has arrived for a while, unless the returned function is called before.
     * Without this the library takes a line that has died without a word for a living one for up to 45 seconds.
     */
    private replaceIfSilent(socket: RelayConnection): () => void {
        const { clock } = this.environment;
        let timer: unknown;
        const listen = () => {
            const { arrivals, silenceMs } = this;
            const startedAt = clock.now();
            timer = clock.setTimeout(() => {
                // On a phone that has slept, what has arrived meanwhile may not have been read yet.
                const hasSlept = clock.now() - startedAt > 2 * silenceMs;
                if (hasSlept || arrivals !== this.arrivals || this.longCalls > 0) return listen();
                this.silenceMs *= 2;
                closeSilently(socket);
            }, silenceMs);
        };
        listen();
        return () => clock.clearTimeout(timer);
    }
}

/** A failing listener must neither end the app nor keep the others from hearing. */
function guarded(listener: () => void): void {
    try {
        listener();
    } catch (error) {
        console.error('🔌 SyncSocket: A listener failed:', error);
    }
}

function resultOf(answer: CallAnswer): string {
    if (answer.ok !== true) throw new Error(answer.error || 'RPC call failed');
    return answer.result ?? '';
}

async function labelled<T>(label: string, step: () => Promise<T>): Promise<T> {
    try {
        return await step();
    } catch (error) {
        throw new Error(`${label}: ${errorMessage(error, String(error))}`, { cause: error });
    }
}
