/*
 * Accepts the apps' WebSocket connections, ties each to an account and passes their events to
 * `answerEvent`. A connection goes through the origin check, then the handshake middleware, which
 * stores the account in `socket.data`, and then joins the room named after the account id, through
 * which `send` reaches it. The server also carries out connection faults on live sockets. For that
 * it wraps Socket.IO's session restoring, so that a fault can decide whether a dropped client gets
 * its missed events.
 */
import type { Server as HttpServer } from 'node:http';
import { type Namespace, Server, type Socket } from 'socket.io';
import { z } from 'zod';
import type { Account } from './accountContext';
import type { AccountSockets } from './accounts';
import type { FaultOf, Faults } from './faults';
import { isAllowedOrigin } from './http/origin';
import type { AppState, RelayOptions } from './relayTypes';
import { answerEvent, socketEvents } from './socketEvents';

const appState = z.enum(['active', 'background']);
const handshake = z.object({
    token: z.string(),
    clientType: z.literal('user-scoped'),
    jorviClient: z.string().regex(/^android\/.+/),
    appState,
});

interface SocketData {
    account: Account;
    appState: AppState;
}

type AppSocket = Socket<Record<string, (...values: unknown[]) => void>, never, never, SocketData>;

interface Options extends Pick<RelayOptions, 'recovery' | 'heartbeat'> {
    faults: Faults;
    mostEventBytes: number;
    /**
     * Undefined for a token that belongs to no account; the handshake is then refused.
     */
    accountOf(token: string): Account | undefined;
    log(line: string): void;
}

/** The sockets of the connected apps. Those of an account share a Socket.IO room. */
export class SocketServer implements AccountSockets {
    private io: Server;
    private sockets: Namespace;
    /** Sockets that a fault switch has dropped, by id, and whether they get the missed events when they reconnect. */
    private recoveries = new Map<string, boolean>();

    constructor(http: HttpServer, options: Options) {
        const { faults, mostEventBytes } = options;
        this.io = new Server(http, {
            path: '/v1/updates',
            transports: ['websocket'],
            serveClient: false,
            maxHttpBufferSize: mostEventBytes,
            // These keys must be missing rather than undefined, with which Socket.IO would ping without a pause.
            ...(options.heartbeat && {
                pingInterval: options.heartbeat.intervalMs,
                pingTimeout: options.heartbeat.timeoutMs,
            }),
            // Always on: `restoreSession` below decides for each socket. The token is checked at a recovery too.
            connectionStateRecovery: { skipMiddlewares: false },
            // Decides on the HTTP request itself, before a socket exists, so a foreign origin
            // never gets as far as the handshake check.
            allowRequest: ({ headers }, decide) => decide(null, isAllowedOrigin(headers.origin)),
        });
        this.sockets = this.io.of('/');
        const { adapter } = this.sockets;
        // Bound before the method is replaced, since the replacement still calls the original.
        const restore = adapter.restoreSession.bind(adapter);
        adapter.restoreSession = async (id, offset) => {
            const session = await restore(id, offset);
            // A fault's choice for this socket wins over the relay's option, and without either
            // the session is recovered. When nothing could be restored, the lookup finds no entry
            // and the empty result is passed on.
            const recovers = this.recoveries.get(session?.sid) ?? options.recovery ?? true;
            // The choice holds for one reconnection only.
            this.recoveries.delete(session?.sid);
            // Null makes Socket.IO begin a new session, though its types do not allow null.
            return recovers ? session : (null as unknown as typeof session);
        };

        this.sockets.use((socket: AppSocket, next) => {
            // The order matters: the fault is asked for last, so a malformed handshake or a bad
            // token does not use up a `refuse` fault.
            const given = handshake.safeParse(socket.handshake.auth);
            const account = given.success ? options.accountOf(given.data.token) : undefined;
            if (!given.success || account === undefined) {
                next(new Error(given.success ? 'Invalid authentication token' : 'Malformed handshake'));
            } else if (faults.takeFitting('connection', [account.id], ({ action }) => action === 'refuse')) {
                next(new Error('Refused by a fault switch'));
            } else {
                // Set before `next`, because the connection handler and `of` read the account from
                // here. It runs at a recovery too and then takes the state from the new handshake.
                socket.data = { account, appState: given.data.appState };
                next();
            }
        });
        this.sockets.on('connection', (socket: AppSocket) => {
            const { account } = socket.data;
            void socket.join(account.id);
            socket.on('app-state', (payload) => {
                // A malformed payload is ignored and the last known state stays.
                const given = z.object({ state: appState }).safeParse(payload);
                if (given.success) {
                    socket.data.appState = given.data.state;
                }
            });
            for (const event of socketEvents) {
                socket.on(event.name, async (payload, acknowledge) => {
                    const outcome = await answerEvent(event, {
                        account,
                        faults,
                        payload,
                        mostEventBytes,
                        log: options.log,
                    });
                    // Destroying the TCP socket skips every closing handshake, so the client sees
                    // a broken line. With `silence` nothing is sent and the app goes on waiting.
                    if (outcome === 'drop') {
                        socket.request.socket.destroy();
                    } else if (outcome !== 'silence' && typeof acknowledge === 'function') {
                        acknowledge(outcome);
                    }
                });
            }
        });
        // The faults object is made before this server, so it gets its access to the live sockets
        // here.
        faults.playConnection = (action, accountId) => this.play(action, accountId);
    }

    send(accountId: string, event: 'update' | 'ephemeral', payload: object): void {
        this.io.to(accountId).emit(event, payload);
    }

    /**
     * Gives one entry per socket, with the state as it is now; an account without sockets gives an
     * empty list.
     */
    connections(accountId: string): { appState: AppState }[] {
        return this.of(accountId).map((socket) => ({ appState: socket.data.appState }));
    }

    /** Closes the HTTP server too. */
    close(): Promise<void> {
        return this.io.close();
    }

    private of(accountId: string): AppSocket[] {
        const all = [...this.sockets.sockets.values()] as unknown as AppSocket[];
        // `*` stands for the sockets of all accounts.
        return accountId === '*' ? all : all.filter((socket) => socket.data.account.id === accountId);
    }

    /**
     * Plays the action on the sockets connected at this moment and returns a function that ends
     * it. Only `silence` has something to end; the others have already closed the connections.
     */
    private play(action: FaultOf<'connection'>['action'], accountId: string): () => void {
        const sockets = this.of(accountId);
        const wires = sockets.map((socket) => socket.request.socket);
        switch (action) {
            case 'silence':
                for (const wire of wires) {
                    // Pausing stops reading and corking holds back what is written, so the
                    // connection looks open but carries nothing. Ending it sends the held data and
                    // reads on.
                    wire.pause();
                    wire.cork();
                }
                return () => {
                    for (const wire of wires) {
                        wire.uncork();
                        wire.resume();
                    }
                };
            case 'disconnect':
                for (const socket of sockets) {
                    // True closes the underlying connection too, not just the namespace.
                    socket.disconnect(true);
                }
                break;
            case 'drop':
                for (const wire of wires) {
                    wire.destroy();
                }
                break;
            case 'dropAndRecover':
            case 'dropWithoutRecovery':
                for (const socket of sockets) {
                    // Noted before the connection closes, so that `restoreSession` finds it
                    // however soon the client returns.
                    this.recoveries.set(socket.id, action === 'dropAndRecover');
                    // A recovery starts from the last event that the client has seen, so it must have seen one.
                    this.io.to(socket.id).emit('marker');
                    // Unlike destroying the wire, this lets the buffered marker go out first.
                    socket.conn.close();
                }
                break;
        }
        return () => {};
    }
}
