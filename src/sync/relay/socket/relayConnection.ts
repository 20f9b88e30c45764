import { io, type Socket } from 'socket.io-client';
import { parseLongJson } from '@/utils/strings/parseLongJson';

type AnyListener = (...values: never[]) => void;

/** What the socket client needs of a connection: a test or a simulation can play one. */
export interface RelayConnection {
    readonly id?: string;
    /** The relay restored the previous connection's state and sends again what was missed. */
    readonly recovered: boolean;
    /** The connection reconnects by itself. False once the relay has closed or refused it. */
    readonly active: boolean;
    readonly connected: boolean;
    on(event: 'connect' | 'disconnect' | 'connect_error' | 'error', listener: AnyListener): unknown;
    onAny(listener: (event: string, payload: unknown) => void): unknown;
    emit(event: string, payload: unknown): unknown;
    emitWithAck(event: string, payload: unknown): Promise<unknown>;
    timeout(milliseconds: number): { emitWithAck(event: string, payload: unknown): Promise<unknown> };
    connect(): unknown;
    disconnect(): unknown;
}

export const FIRST_RECONNECT_MS = 1_000;
export const LONGEST_RECONNECT_MS = 5_000;

/**
 * Replaces the JSON parser in the library's decoder, for which there is no option, by one that copies long answers less
 * often. If the library renames the method, everything still works, only slower.
 */
function spareLongAnswersACopy(socket: Socket): void {
    const { decoder } = socket.io as unknown as { decoder: { tryParse(text: string): unknown } };
    decoder.tryParse = (text) => {
        try {
            return parseLongJson(text);
        } catch {
            return undefined;
        }
    };
}

/**
 * Whether an event that is sent now leaves at once. Otherwise it would wait in the library until the connection is
 * back. After a phone has slept, the library takes a dead connection for a living one until something is sent. But it
 * can be asked whether the relay has been silent for too long, and then closes such a connection itself.
 */
export function isOpen(connection: RelayConnection): boolean {
    const { engine } = (connection as Partial<Socket>).io ?? {};
    return connection.connected && engine?._hasPingExpired?.() !== true;
}

/** Gives up a line that seems dead, without waiting for a word from the relay. The library then connects again. */
export function closeSilently(connection: RelayConnection): void {
    (connection as Partial<Socket>).io?.engine.close();
}

/** Connects at once, without the wait before the library's next attempt. */
export function connectNow(connection: RelayConnection): void {
    // First, so that the library sends no farewell: after one the relay could not recover the connection.
    closeSilently(connection);
    connection.disconnect();
    connection.connect();
}

/** `handshake` is called at every attempt to connect, so that it contains the current token and app state. */
export function openRelayConnection(endpoint: string, handshake: () => Record<string, unknown>): RelayConnection {
    // The library would take a path in the address for a namespace, and knows schemes in small letters only.
    const { origin, pathname } = new URL(`${endpoint}/v1/updates`);
    const socket = io(origin, {
        path: pathname,
        transports: ['websocket'],
        auth: (answer) => answer(handshake()),
        forceNew: true,
        reconnection: true,
        reconnectionDelay: FIRST_RECONNECT_MS,
        reconnectionDelayMax: LONGEST_RECONNECT_MS,
        reconnectionAttempts: Number.POSITIVE_INFINITY,
    });
    spareLongAnswersACopy(socket);
    return socket;
}
