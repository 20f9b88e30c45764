import type { Account } from '../relay/accountContext';
import { Accounts } from '../relay/accounts';
import { Blobs } from '../relay/blobs';
import { Faults } from '../relay/faults';
import { Refusal, type Route } from '../relay/http/route';
import { Router } from '../relay/http/router';
import { appRoutes } from '../relay/resources/appRoutes';
import { artifactRoutes } from '../relay/resources/artifacts';
import { attachmentRoutes } from '../relay/resources/attachments';
import { feedRoutes } from '../relay/resources/feed';
import { friendRoutes } from '../relay/resources/friends';
import { machineRoutes } from '../relay/resources/machines';
import { messageRoutes } from '../relay/resources/messageRoutes';
import { pictureRoutes } from '../relay/resources/pictures';
import { profileRoutes } from '../relay/resources/profile';
import { projectRoutes } from '../relay/resources/projects';
import { sessionRoutes } from '../relay/resources/sessions';
import { settingsRoutes } from '../relay/resources/settings';
import { answerEvent, MOST_EVENT_BYTES, socketEvents } from '../relay/socketEvents';
import { Tokens } from '../relay/tokens';

export interface RelayAnswer {
    status: number;
    /** Serialized at once, because the relay's records may change before the answer arrives. */
    text: string;
    /** The content of a downloaded file. */
    bytes?: Uint8Array;
}

/** The payload is JSON text, so that each phone gets a copy of its own. */
type Push = (event: string, payload: string) => void;

const routes: Route[] = [
    ...appRoutes(
        () => null,
        () => {},
    ),
    ...settingsRoutes,
    ...profileRoutes,
    ...sessionRoutes,
    ...messageRoutes,
    ...attachmentRoutes(() => Promise.reject(new Error('There is one origin only'))),
    ...machineRoutes,
    ...projectRoutes,
    ...pictureRoutes,
    ...artifactRoutes,
    ...friendRoutes,
    ...feedRoutes,
];
const router = new Router(routes);

/**
 * The development relay without its sockets: requests and pushes are function calls, which `SimulatedNetwork` delays or
 * loses.
 */
export class SimulatedRelay {
    /** The pushes go to each of these: one function for each phone. */
    readonly lines = new Set<Push>();
    readonly accounts: Accounts;
    /** The most messages in one answer. With small pages, even a short transcript is fetched in several requests. */
    pageSize = 100;
    private readonly signedIn = new Map<string, Account>();
    private readonly faults = new Faults();
    private readonly blobs = new Blobs();
    private readonly tokens = new Tokens('simulation');

    constructor(now: () => number) {
        let ids = 0;
        this.accounts = new Accounts(
            {
                tokens: this.tokens,
                faults: this.faults,
                blobs: this.blobs,
                now,
                newId: () => `id${++ids}`,
                log: () => {},
            },
            {
                send: (_accountId, event, payload) => {
                    const text = JSON.stringify(payload);
                    for (const push of this.lines) push(event, text);
                },
                connections: () => [],
            },
        );
    }

    /** Returns a token for another device of the same account. No two devices have the same token. */
    signIn(publicKey: string, device: string): string {
        return this.tokens.issue({ sub: this.accounts.open(publicKey).id, key: publicKey, device } as never);
    }

    private accountOf(token: string): Account | undefined {
        const account = this.signedIn.get(token) ?? this.accounts.byToken(token);
        if (account) this.signedIn.set(token, account);
        return account;
    }

    /** Answers a socket event for which the app awaits an answer. */
    async call(account: Account, name: string, payload: string): Promise<object> {
        const event = socketEvents.find((known) => known.name === name);
        if (!event) throw new Error(`The relay does not know ${name}`);
        const given = { account, faults: this.faults, payload: JSON.parse(payload), mostEventBytes: MOST_EVENT_BYTES };
        return (await answerEvent(event, { ...given, log: () => {} })) as object;
    }

    async answer(url: string, init: RequestInit): Promise<RelayAnswer> {
        const { pathname, searchParams, origin } = new URL(url);
        const ticket = pathname.slice('/blobs/'.length);
        const upload = this.blobs.upload(ticket);
        if (upload) {
            upload.store(init.body as Uint8Array);
            return { status: 200, text: '{}' };
        }
        if (searchParams.has('limit')) searchParams.set('limit', String(this.pageSize));
        const bytes = this.blobs.download(ticket);
        if (bytes) return { status: 200, text: '', bytes };
        const token = new Headers(init.headers).get('Authorization')?.slice('Bearer '.length);
        try {
            const found = router.find(init.method ?? 'GET', pathname);
            if (!found) throw new Refusal(404, 'No such endpoint');
            const { route, params } = found;
            const body = route.body?.parse(JSON.parse(String(init.body)));
            const call = { params, query: searchParams, body, origin, names: [], faults: this.faults };
            const account = token === undefined ? undefined : this.accountOf(token);
            if (route.access === 'account' && !account) throw new Refusal(401, 'Invalid authentication token');
            const answer =
                route.access === 'account'
                    ? await route.answer({ ...call, account: account! })
                    : await route.answer(call);
            return { status: 200, text: JSON.stringify(answer) };
        } catch (error) {
            if (error instanceof Refusal) return { status: error.status, text: JSON.stringify(error.body) };
            throw error;
        }
    }
}
