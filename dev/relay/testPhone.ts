import { generateKeyPairSync, randomBytes, sign } from 'node:crypto';
import { io, type Socket } from 'socket.io-client';
import type { Account } from './accountContext';
import type { Sealed } from './relayTypes';
import type { Relay } from './startRelay';

/** Stands in for encryption: the relay takes the result for ciphertext, but a test can read it. */
export const seal = (text: string): Sealed => Buffer.from(text).toString('base64');

export interface Answer {
    status: number;
    // biome-ignore lint/suspicious/noExplicitAny: tests read answers as they come
    body: any;
}

/** A phone that talks to the relay without any of the app's own code. */
export class TestPhone {
    private constructor(
        readonly relay: Relay,
        readonly token: string,
        readonly account: Account,
    ) {}

    static async signIn(relay: Relay): Promise<TestPhone> {
        const { body } = await call(relay, 'POST', '/v1/auth', signature());
        return new TestPhone(relay, body.token, relay.accounts.byToken(body.token)!);
    }

    request(method: string, path: string, body?: unknown): Promise<Answer> {
        return call(this.relay, method, path, body, { authorization: `Bearer ${this.token}` });
    }

    /** Opens a socket that keeps all updates and ephemerals. With `retry` it reconnects after 10 ms. */
    async connect(options: { token?: string; retry?: boolean } = {}): Promise<TestSocket> {
        const socket = io(this.relay.url, {
            path: '/v1/updates',
            transports: ['websocket'],
            forceNew: true,
            reconnection: options.retry ?? false,
            reconnectionDelay: 10,
            auth: {
                token: options.token ?? this.token,
                clientType: 'user-scoped',
                jorviClient: 'android/1.0.0',
                appState: 'active',
            },
        });
        const heard = new TestSocket(socket);
        await heard.connected();
        return heard;
    }
}

export class TestSocket {
    // biome-ignore lint/suspicious/noExplicitAny: tests read events as they come
    readonly updates: any[] = [];
    // biome-ignore lint/suspicious/noExplicitAny: tests read events as they come
    readonly ephemerals: any[] = [];

    constructor(readonly socket: Socket) {
        socket.on('update', (update) => this.updates.push(update));
        socket.on('ephemeral', (ephemeral) => this.ephemerals.push(ephemeral));
    }

    connected(): Promise<void> {
        return new Promise((resolve, reject) => {
            this.socket.once('connect', resolve);
            this.socket.once('connect_error', reject);
        });
    }

    ask(event: string, payload: unknown, timeoutMs = 5000) {
        return this.socket.timeout(timeoutMs).emitWithAck(event, payload);
    }

    /** The kinds of all updates so far. Waits for one answer first, so that earlier updates have arrived. */
    async kinds(): Promise<string[]> {
        await this.ask('rpc-call', {});
        return this.updates.map(({ body }) => body.t);
    }
}

export function signature(change: { challenge?: Buffer } = {}) {
    const { publicKey, privateKey } = generateKeyPairSync('ed25519');
    const challenge = randomBytes(32);
    return {
        challenge: (change.challenge ?? challenge).toString('base64'),
        signature: sign(null, challenge, privateKey).toString('base64'),
        publicKey: publicKey.export({ format: 'der', type: 'spki' }).subarray(-32).toString('base64'),
    };
}

export async function call(
    relay: Relay,
    method: string,
    path: string,
    body?: unknown,
    headers?: Record<string, string>,
): Promise<Answer> {
    const response = await fetch(`${relay.url}${path}`, {
        method,
        headers: { 'x-ombrix-client': 'android/1.0.0', 'content-type': 'application/json', ...headers },
        body: body === undefined ? undefined : JSON.stringify(body),
    });
    const text = await response.text();
    const isJson = response.headers.get('content-type') === 'application/json';
    return { status: response.status, body: isJson ? JSON.parse(text) : text };
}
