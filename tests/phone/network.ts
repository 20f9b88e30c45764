/*
 * Carries the app's requests and web sockets to one real relay and refuses other hosts. A request
 * fetches the whole answer and files it under the response object that the app made, and the
 * getters of that object read it from there. Sockets are known by the app's own numbers, and what
 * happens to them goes back as device events.
 */
import WebSocket from 'ws';
import type { ToPhone } from './cryptography';

interface NetworkOptions {
    /** The one address that the phone can reach. Without an address the phone is offline. */
    relayUrl?: string;
    toPhone: ToPhone;
    emit: (name: string, event: object) => void;
    SharedObject: new () => object;
}

/** The native side of `fetch` and of web sockets. */
export function playNetwork({ relayUrl, toPhone, emit, SharedObject }: NetworkOptions) {
    const reaches = (url: string) => relayUrl !== undefined && new URL(url).host === new URL(relayUrl).host;
    // An entry exists once `start` has resolved. Reading a status or a body before that fails.
    const answers = new WeakMap<object, { response: Response; body: Uint8Array }>();
    const answerOf = (response: object) => answers.get(response)!;

    class NativeResponse extends SharedObject {
        get _rawHeaders() {
            return [...answerOf(this).response.headers];
        }
        get status() {
            return answerOf(this).response.status;
        }
        get url() {
            return answerOf(this).response.url;
        }
        async startStreaming() {
            return toPhone(answerOf(this).body);
        }
        cancelStreaming(): void {}
        async arrayBuffer() {
            // `toPhone` copies into an array of just the right length, so its buffer holds the
            // body and nothing else.
            return toPhone(answerOf(this).body).buffer;
        }
        async text() {
            return new TextDecoder().decode(answerOf(this).body);
        }
    }

    class NativeRequest {
        private readonly abort = new AbortController();
        constructor(private readonly target: NativeResponse) {}
        async start(url: string, init: { method: string; headers: [string, string][] }, body: Uint8Array | null) {
            if (!reaches(url)) throw new Error('No connection');
            // The body comes from the app's context and is copied into an array of this one. Null
            // stays null and sends no body.
            const sent = { ...init, body: body && new Uint8Array(body), signal: this.abort.signal };
            const response = await fetch(url, sent);
            answers.set(this.target, { response, body: new Uint8Array(await response.arrayBuffer()) });
        }
        cancel(): void {
            this.abort.abort();
        }
    }

    const sockets = new Map<number, WebSocket>();
    return {
        fetchModule: { NativeResponse, NativeRequest },
        socketModule: {
            connect: (url: string, _protocols: unknown, _options: unknown, id: number) => {
                // For an unreachable address no event follows, so the app hears neither of an
                // opening nor of a failure.
                if (!reaches(url)) return;
                const socket = new WebSocket(url)
                    .on('open', () => emit('websocketOpen', { id, protocol: '' }))
                    .on('message', (data) => emit('websocketMessage', { id, type: 'text', data: String(data) }))
                    .on('close', (code) => emit('websocketClosed', { id, code, reason: '' }))
                    .on('error', ({ message }) => emit('websocketFailed', { id, message }));
                sockets.set(id, socket);
            },
            send: (data: string, id: number) => sockets.get(id)?.send(data),
            close: (_code: number, _reason: string, id: number) => sockets.get(id)?.close(),
        },
        close: () => {
            // Terminating skips the closing handshake, so the end of a test does not wait for the
            // relay.
            for (const socket of sockets.values()) socket.terminate();
        },
    };
}
