/*
 * Turns a list of routes into a Node request handler that also plays the HTTP faults. A request
 * passes the origin check, then `serve` looks up its route, and `answerRoute` reads the body,
 * checks it, signs the caller in and runs the route. Failures on the way are thrown, and `refused`
 * turns them into answers. Where a fault is taken decides its meaning: "status" comes before any
 * work, "refusal" just before the route runs, "list" on its result, and "delay" and "lostAnswer"
 * once the answer is ready.
 */
import type { IncomingMessage, ServerResponse } from 'node:http';
import type { Account } from '../accountContext';
import type { Faults } from '../faults';
import { pause } from '../pause';
import { isAllowedOrigin } from './origin';
import { Refusal, type Reply, type Route } from './route';
import { Router } from './router';

/**
 * 64 MiB, or 67,108,864 bytes. A body of exactly this size is still accepted.
 */
const MAX_BODY_BYTES = 64 * 1024 * 1024;

interface Answer {
    status: number;
    type: string;
    body: string | Uint8Array;
}

interface Services {
    faults: Faults;
    accountOf(token: string): Account | undefined;
    log(line: string): void;
}

export function httpHandler(routes: Route[], services: Services) {
    const router = new Router(routes);
    return (request: IncomingMessage, response: ServerResponse): void => {
        // Browsers silently repeat a request that breaks off on a reused connection, and the app would never notice
        // the "lostAnswer" fault. So every request gets a connection of its own.
        response.setHeader('Connection', 'close');
        const { origin } = request.headers;
        // Turned down before routing, so a foreign origin triggers no work and uses up no fault
        // switch.
        if (!isAllowedOrigin(origin)) {
            response.writeHead(403).end();
            return;
        }
        if (origin !== undefined) {
            response.setHeader('Access-Control-Allow-Origin', origin);
            // The header above repeats the caller's origin, so a cache must not reuse this answer
            // for another origin.
            response.setHeader('Vary', 'Origin');
        }
        // A browser's preflight carries no token and matches no route, so it is answered here. It
        // also leaves the fault switches untouched.
        if (request.method === 'OPTIONS') {
            response
                .writeHead(204, {
                    'Access-Control-Allow-Methods': 'GET, POST, PUT, DELETE',
                    'Access-Control-Allow-Headers': 'Authorization, Content-Type, X-Ombrix-Client',
                    'Access-Control-Max-Age': '600',
                })
                .end();
            return;
        }
        void serve(router, services, request, response);
    };
}

async function serve(router: Router, services: Services, request: IncomingMessage, response: ServerResponse) {
    const { faults, log } = services;
    // Split by hand, because `new URL` throws for some of the paths that a client can send.
    const [path = '/', query = ''] = (request.url ?? '/').split(/\?(.*)/s);
    const method = request.method ?? 'GET';
    // The names by which a fault's `at` can mean this request. They start with the real path, so
    // that a switch also works for a path without a route; a found route adds its pattern, such as
    // `/v3/sessions/{id}/messages`, with and without the method.
    let names = [path, `${method} ${path}`];
    let answer: Answer;
    try {
        const found = router.find(method, path);
        if (found !== undefined) {
            names = [found.route.path, `${method} ${found.route.path}`, ...names];
        }
        // Taken before the body is read, so a request that meets this switch changes nothing in
        // the account.
        const asked = faults.take('status', ...names);
        if (asked?.status === 'refused') {
            request.socket.destroy();
            return;
        }
        if (asked !== undefined) {
            // "notJson" is a success status with a web page in it, as the login page of a public
            // network would give. The app has to notice this by the content, not by the status.
            answer =
                asked.status === 'notJson'
                    ? { status: 200, type: 'text/html', body: asked.text ?? '<html>Sign in to this network</html>' }
                    : text(asked.status, asked.text ?? 'Refused by a fault switch');
        } else if (found === undefined) {
            answer = text(404, 'No such endpoint');
        } else {
            answer = await answerRoute(found.route, found.params, {
                services,
                request,
                query: new URLSearchParams(query),
                names,
            });
        }
    } catch (error) {
        if (request.errored) {
            return; // The app has aborted this request.
        }
        answer = refused(error);
        // A `Refusal` is an expected answer, normally with a 4xx status. What ends as 500 is
        // logged with its stack, because the client gets just a general text.
        if (answer.status === 500) {
            log(`${method} ${path} failed: ${error instanceof Error ? error.stack : error}`);
        }
    }
    // The route has finished by now, so the delay holds back the answer alone. Answers made from
    // errors pass through here too, and a request can meet both this switch and "lostAnswer": it
    // waits first and then breaks off.
    const delay = faults.take('delay', ...names);
    if (delay !== undefined) {
        await pause(delay.ms);
    }
    if (faults.take('lostAnswer', ...names) !== undefined) {
        request.socket.destroy();
        return;
    }
    response.writeHead(answer.status, {
        'Content-Type': answer.type,
        'Content-Length': Buffer.byteLength(answer.body),
    });
    response.end(answer.body);
}

async function answerRoute(
    route: Route,
    params: Record<string, string>,
    context: { services: Services; request: IncomingMessage; query: URLSearchParams; names: string[] },
): Promise<Answer> {
    const { services, request, query, names } = context;
    const { faults } = services;
    // Read before anything is checked, so that a refusal below is not sent while the client is
    // still uploading.
    const raw = await readBody(request);
    // The header must be `android/` followed by at least one character. A missing one becomes the
    // text "undefined" and fails the pattern; a route opts out with `namesClient: false`.
    if (route.namesClient !== false && !/^android\/.+/.test(String(request.headers['x-ombrix-client']))) {
        throw new Refusal(400, 'X-Ombrix-Client is missing');
    }
    // `rawBody` wins over a schema and passes the bytes on untouched. With neither, `body` is
    // undefined and whatever was sent is ignored. A body that fails its schema throws here, before
    // a "refusal" switch is counted down.
    const call = {
        params,
        query,
        body: route.rawBody
            ? { type: request.headers['content-type'] ?? '', bytes: raw }
            : route.body && parseBody(route.body, raw),
        origin: `http://${request.headers.host}`,
        names,
        faults,
    };
    const refusal = faults.take('refusal', ...names);
    if (refusal !== undefined) {
        // Sent with status 200, so the app has to look at `success`. Sign-in comes later, so this
        // answer does not depend on the token. Without a text, `message` is undefined and drops
        // out of the JSON.
        return json({ success: false, error: refusal.result, message: refusal.text });
    }
    const result =
        route.access === 'open'
            ? await route.answer(call)
            : await route.answer({ ...call, account: signedIn(services, request) });
    // A `Reply` can bring its own status and type; 200 holds if it names none. It returns before
    // the "list" switch is looked up and so does not use up its count.
    if (isReply(result)) {
        return { status: 200, ...result.reply };
    }
    const list = faults.take('list', ...names);
    return json(list === undefined ? result : changeList(result, list.change));
}

function signedIn({ accountOf }: Services, request: IncomingMessage): Account {
    // A missing header, another scheme and an unknown token all end in the same 401.
    const token = /^Bearer (.+)$/.exec(request.headers.authorization ?? '')?.[1];
    const account = token === undefined ? undefined : accountOf(token);
    if (account === undefined) {
        throw new Refusal(401, 'Invalid authentication token');
    }
    return account;
}

async function readBody(request: IncomingMessage): Promise<Buffer> {
    const chunks: Buffer[] = [];
    let length = 0;
    for await (const chunk of request) {
        // The length counts on even when chunks are no longer kept, so memory stays within the
        // limit while the excess is still noticed. If the client breaks off, the loop throws, and
        // `serve` then gives no answer.
        length += chunk.length;
        // A body that is too large is still read to its end, or the sender would see a broken connection, not the 413.
        if (length <= MAX_BODY_BYTES) {
            chunks.push(chunk);
        }
    }
    if (length > MAX_BODY_BYTES) {
        throw new Refusal(413, 'Body too large');
    }
    return Buffer.concat(chunks);
}

function parseBody(schema: NonNullable<Route['body']>, raw: Buffer): unknown {
    let value: unknown;
    try {
        value = JSON.parse(raw.toString());
    } catch {
        throw new Refusal(400, 'The body is not JSON');
    }
    const parsed = schema.safeParse(value);
    if (!parsed.success) {
        // Reports the first problem with its place, for example path `['messages', 0, 'content']`
        // as `messages.0.content`. A problem with the value as a whole has an empty path and is
        // reported as `body`.
        const issue = parsed.error.issues[0];
        throw new Refusal(400, `${issue?.path.join('.') || 'body'}: ${issue?.message}`);
    }
    // The schema's output, not the parsed JSON, so the route sees whatever the schema drops or
    // converts.
    return parsed.data;
}

function refused(error: unknown): Answer {
    if (!(error instanceof Refusal)) {
        return text(500, 'The relay failed');
    }
    return typeof error.body === 'string' ? text(error.status, error.body) : json(error.body, error.status);
}

function text(status: number, body: string): Answer {
    return { status, type: 'text/plain; charset=utf-8', body };
}

function json(value: unknown, status = 200): Answer {
    return { status, type: 'application/json', body: JSON.stringify(value) };
}

function isReply(value: unknown): value is Reply {
    return typeof value === 'object' && value !== null && 'reply' in value;
}

/** The answer is either the list itself or an object with one list in it. */
function changeList(answer: unknown, change: 'empty' | { without: string }): unknown {
    // For `{ sessions: [{ id: 'a' }, { id: 'b' }] }` without `a`, the object goes to the lower
    // branch, which calls this function again for the array and yields `{ sessions: [{ id: 'b' }]
    // }`. Fields that are not arrays stay as they are, and lists nested deeper are not touched.
    if (Array.isArray(answer)) {
        return change === 'empty' ? [] : answer.filter((entry) => entry?.id !== change.without);
    }
    return Object.fromEntries(
        Object.entries(answer as object).map(([key, value]) => [
            key,
            Array.isArray(value) ? changeList(value, change) : value,
        ]),
    );
}
