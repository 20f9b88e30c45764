/*
 * Builds a complete relay in this process: it creates the shared stores, connects them to the HTTP
 * routes and the socket server, and listens on the loopback address. Some parts need each other,
 * so several are passed as functions that look up their target only when a request comes. Requests
 * arrive only after `listen`, by which time everything is defined. A second HTTP server for files
 * starts when its address is first asked for, and `close` ends both.
 */
import { randomBytes, randomUUID } from 'node:crypto';
import { createServer, type RequestListener, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { Accounts } from './accounts';
import { Blobs } from './blobs';
import { Faults } from './faults';
import { httpHandler } from './http/httpHandler';
import type { RelayOptions } from './relayTypes';
import { appRoutes } from './resources/appRoutes';
import { artifactRoutes } from './resources/artifacts';
import { attachmentRoutes } from './resources/attachments';
import { blobRoutes } from './resources/blobRoutes';
import { commandRoute, controlRoutes } from './resources/control';
import { feedRoutes } from './resources/feed';
import { friendRoutes } from './resources/friends';
import { Linking, linkingRoutes } from './resources/linking';
import { machineRoutes } from './resources/machines';
import { messageRoutes } from './resources/messageRoutes';
import { pushTokenRoutes } from './resources/notifications';
import { Pairing, pairingRoutes } from './resources/pairing';
import { pictureRoutes } from './resources/pictures';
import { profileRoutes } from './resources/profile';
import { projectRoutes } from './resources/projects';
import { serviceRoutes } from './resources/services';
import { sessionRoutes } from './resources/sessions';
import { settingsRoutes } from './resources/settings';
import { signInRoutes } from './resources/signIn';
import { usageRoutes } from './resources/usage';
import { MOST_EVENT_BYTES } from './socketEvents';
import { SocketServer } from './socketServer';
import { Tokens } from './tokens';

/** Only this computer can reach the relay. */
const HOST = '127.0.0.1';

/**
 * A class of its own lets a caller tell a taken port from other start failures and read which port
 * it was.
 */
export class PortTakenError extends Error {
    override name = 'PortTakenError';

    constructor(readonly port: number) {
        super(`Port ${port} is taken`);
    }
}

export interface Relay {
    /** `http://127.0.0.1:<port>`, without a slash at the end. */
    readonly url: string;
    /**
     * The port in use, which differs from the requested one when that was 0 or left out.
     */
    readonly port: number;
    readonly accounts: Accounts;
    readonly pairing: Pairing;
    readonly linking: Linking;
    readonly faults: Faults;
    readonly mostEventBytes: number;
    /** Apps that start from now on are told to update from this address. Null means that they are up to date. */
    offerUpdate(storeUrl: string | null): void;
    close(): Promise<void>;
}

export async function startRelay(options: RelayOptions = {}): Promise<Relay> {
    const { now = Date.now, newId = randomUUID, log = () => {}, mostEventBytes = MOST_EVENT_BYTES } = options;
    // Without a given secret each start draws a new one, so tokens from an earlier run are no
    // longer accepted.
    const tokens = new Tokens(options.tokenSecret ?? randomBytes(32).toString('hex'));
    const faults = new Faults();
    const blobs = new Blobs();
    const pairing = new Pairing();
    const linking = new Linking();
    // `handle` is defined below, before the server listens.
    const http = createServer((request, response) => handle(request, response));
    // `accounts` is defined two lines below, because it needs the sockets and they need this
    // lookup. The arrow function puts off the access until a client connects.
    const services = { faults, accountOf: (token: string) => accounts.byToken(token), log };
    // The later entries win, so the defaults for `log` and `mostEventBytes` replace options that
    // were left out.
    const sockets = new SocketServer(http, { ...options, ...services, mostEventBytes });
    const accounts = new Accounts({ tokens, faults, blobs, now, newId, log }, sockets);

    // Kept in a variable that the app routes read through a function, so an offer made later takes
    // effect without a restart.
    let updateUrl: string | null = null;
    const offerUpdate = (url: string | null) => {
        updateUrl = url;
    };

    const answerFile = httpHandler(blobRoutes(blobs), services);
    const serveFile: RequestListener = (request, response) => {
        // A request that carries an authorization header gets status 400, which exposes a client
        // that sends its token along to the file address.
        if (request.headers.authorization === undefined) {
            answerFile(request, response);
        } else {
            response.writeHead(400).end('The token is no business of a file server');
        }
    };
    let fileServer: Promise<Server> | undefined;
    const fileServerOrigin = async () => {
        // Keeps the promise rather than the server, so two requests that come at once share one
        // server instead of starting two.
        fileServer ??= listen(createServer(serveFile), 0);
        return originOf(await fileServer);
    };

    const handle = httpHandler(
        [
            ...appRoutes(() => updateUrl, log),
            ...signInRoutes(accounts),
            ...linkingRoutes(linking),
            ...pairingRoutes(pairing),
            ...settingsRoutes,
            ...profileRoutes,
            ...serviceRoutes(),
            ...sessionRoutes,
            ...messageRoutes,
            ...attachmentRoutes(fileServerOrigin),
            ...pictureRoutes,
            ...machineRoutes,
            ...projectRoutes,
            ...artifactRoutes,
            ...friendRoutes,
            ...feedRoutes,
            ...pushTokenRoutes,
            ...usageRoutes,
            ...blobRoutes(blobs),
            ...(options.control ? controlRoutes(faults, offerUpdate) : []),
            ...(options.control && options.runCommand ? [commandRoute(options.runCommand)] : []),
        ],
        services,
    );
    // Port 0 lets the system choose a free one. The address below can be read only after this has
    // finished.
    await listen(http, options.port ?? 0);

    return {
        url: originOf(http),
        port: (http.address() as AddressInfo).port,
        accounts,
        pairing,
        linking,
        faults,
        mostEventBytes,
        offerUpdate,
        close: async () => {
            faults.clear();
            // Ends open HTTP connections, for which closing the server would otherwise wait.
            // WebSockets are not among them; `sockets.close` ends those.
            http.closeAllConnections();
            // Skipped if no file server was ever started.
            (await fileServer)?.close().closeAllConnections();
            await sockets.close();
        },
    };
}

function listen(server: Server, port: number): Promise<Server> {
    return new Promise((resolve, reject) => {
        // A failure to bind arrives as an event, not as an exception, so it is turned into a
        // rejection here.
        server.once('error', (error: NodeJS.ErrnoException) =>
            reject(error.code === 'EADDRINUSE' ? new PortTakenError(port) : error),
        );
        server.listen(port, HOST, () => resolve(server));
    });
}

/**
 * Works only for a server that is listening, as `address()` gives null before that.
 */
function originOf(server: Server): string {
    return `http://${HOST}:${(server.address() as AddressInfo).port}`;
}
