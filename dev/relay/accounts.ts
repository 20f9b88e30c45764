/*
 * Creates accounts on demand and keeps them in one map, under an id derived from the public key.
 * `open` and `byToken` can add an account, while `get` and `all` show what is already there.
 * `create` builds one context per account and shares it among the resources: their updates are
 * numbered by one `UpdateStream`, their ephemerals go straight to the account's sockets, and their
 * events go to its listeners.
 */
import { createHash } from 'node:crypto';
import type { Account, AccountContext, Ephemeral, UpdateBody } from './accountContext';
import type { Blobs } from './blobs';
import type { Faults } from './faults';
import type { AccountListener, AppState } from './relayTypes';
import { Artifacts } from './resources/artifacts';
import { Attachments } from './resources/attachments';
import { Feed } from './resources/feed';
import { Friends, Relations } from './resources/friends';
import { Machines } from './resources/machines';
import { Notifications } from './resources/notifications';
import { AccountProfile } from './resources/profile';
import { Projects } from './resources/projects';
import { Sessions } from './resources/sessions';
import { Settings } from './resources/settings';
import { Usage } from './resources/usage';
import type { Tokens } from './tokens';
import { UpdateStream } from './updateStream';

interface Options {
    tokens: Tokens;
    faults: Faults;
    blobs: Blobs;
    now(): number;
    newId(): string;
    log(line: string): void;
}

/** How accounts reach their sockets. */
export interface AccountSockets {
    send(accountId: string, event: 'update' | 'ephemeral', payload: object): void;
    connections(accountId: string): { appState: AppState }[];
}

export class Accounts {
    readonly relations = new Relations();
    private byId = new Map<string, Account>();

    constructor(
        private options: Options,
        private sockets: AccountSockets,
    ) {}

    /** The account of an Ed25519 public key; an unknown key creates one, as the first sign-in does. */
    open(publicKey: string): Account {
        // The hash covers the decoded key bytes, not the base64 text, and its first 24 hex digits
        // (12 bytes) become the id. The same key therefore leads back to the same account.
        const id = createHash('sha256').update(publicKey, 'base64').digest('hex').slice(0, 24);
        let account = this.byId.get(id);
        if (account === undefined) {
            // The account enters the map after its resources are built, so a resource's
            // constructor cannot find its own account by `get` yet.
            account = this.create(id, publicKey);
            this.byId.set(id, account);
        }
        return account;
    }

    get(accountId: string): Account | undefined {
        return this.byId.get(accountId);
    }

    byToken(token: string): Account | undefined {
        // A readable token is enough: if its key has no account here yet, `open` creates one.
        // `get` with an unknown id returns undefined instead.
        const content = this.options.tokens.read(token);
        return content && this.open(content.key);
    }

    all(): Account[] {
        return [...this.byId.values()];
    }

    private create(id: string, publicKey: string): Account {
        const { tokens, faults, blobs, now, newId, log } = this.options;
        const listeners = new Set<AccountListener>();
        const stream = new UpdateStream({
            faults,
            newId,
            now,
            send: (update) => this.sockets.send(id, 'update', update),
        });
        const context: AccountContext = {
            accountId: id,
            blobs,
            calls: new Map(),
            now,
            newId,
            push: (changed, body: () => UpdateBody) => stream.push(changed, body),
            sendEphemeral: (ephemeral: Ephemeral) => this.sockets.send(id, 'ephemeral', ephemeral),
            // Runs the listeners one after another, before `tell` returns. A listener without a
            // handler for this event is skipped, and one that throws does not keep the others from
            // hearing it.
            tell: (event, ...values) => {
                for (const listener of listeners) {
                    try {
                        (listener[event] as ((...given: typeof values) => void) | undefined)?.(...values);
                    } catch (error) {
                        // An error in a simulated computer must not cost the phone its answer.
                        log(`A computer failed at ${event}: ${error instanceof Error ? error.stack : error}`);
                    }
                }
            },
        };
        const connections = () => this.sockets.connections(id);
        // These four are kept apart because `backUp` walks over this object. A resource added here
        // becomes part of the copy and so needs a `backUp` method of its own; the ones listed
        // further down keep their state through a restore.
        const restorable = {
            machines: new Machines(context),
            sessions: new Sessions(context),
            settings: new Settings(context),
            artifacts: new Artifacts(context),
        };
        return {
            id,
            token: tokens.issue({ sub: id, key: publicKey }),
            context,
            ...restorable,
            attachments: new Attachments(context),
            profile: new AccountProfile(context),
            projects: new Projects(context),
            friends: new Friends(context, this),
            feed: new Feed(context),
            usage: new Usage(),
            notifications: new Notifications(context, () =>
                connections().some(({ appState }) => appState === 'active'),
            ),
            listen: (listener) => {
                // The listeners are a set, so the same object added twice hears an event once, and
                // a single stop removes it.
                listeners.add(listener);
                return () => listeners.delete(listener);
            },
            sendEphemeral: context.sendEphemeral,
            connections,
            backUp: () => {
                // Each part makes its copy right here, when `backUp` is called; the functions they
                // return wait for the restore. The stream is among them, so that the update
                // numbers go back together with the records.
                const restore = [stream, ...Object.values(restorable)].map((part) => part.backUp());
                return () => {
                    for (const putBack of restore) putBack();
                };
            },
        };
    }
}
