import type { Blobs } from './blobs';
import type { AccountListener, AppState, CallHandler } from './relayTypes';
import type { Artifacts } from './resources/artifacts';
import type { Attachments } from './resources/attachments';
import type { Feed } from './resources/feed';
import type { Friends } from './resources/friends';
import type { Machines } from './resources/machines';
import type { Notifications } from './resources/notifications';
import type { AccountProfile } from './resources/profile';
import type { Projects } from './resources/projects';
import type { Sessions } from './resources/sessions';
import type { Settings } from './resources/settings';
import type { Usage } from './resources/usage';

/** Bodies of the "update" event, by `t`. The app ignores any other kind. */
export interface UpdateBody {
    t:
        | 'new-message'
        | 'new-session'
        | 'update-session'
        | 'delete-session'
        | 'update-account'
        | 'new-machine'
        | 'update-machine'
        | 'delete-machine'
        | 'new-project'
        | 'update-project'
        | 'delete-project'
        | 'new-artifact'
        | 'update-artifact'
        | 'delete-artifact'
        | 'relationship-updated'
        | 'new-feed-post';
    [field: string]: unknown;
}

export interface Ephemeral {
    type: string;
    [field: string]: unknown;
}

export type Tell = <Event extends keyof AccountListener>(
    event: Event,
    ...values: Parameters<NonNullable<AccountListener[Event]>>
) => void;

/** What the resources of one account share. */
export interface AccountContext {
    readonly accountId: string;
    readonly blobs: Blobs;
    /** Who answers calls, by machine or session id. */
    readonly calls: Map<string, CallHandler>;
    now(): number;
    newId(): string;
    /**
     * Sends an update to every socket of the account. The changed record gets the update's `seq` and date before `body`
     * is called, so that the body can include them.
     */
    push(changed: { seq: number; updatedAt: number } | null, body: () => UpdateBody): void;
    sendEphemeral(ephemeral: Ephemeral): void;
    tell: Tell;
}

/** Everything that one account holds. A paired computer gets it by `accounts.byToken(token)`. */
export interface Account {
    readonly id: string;
    readonly token: string;
    /** For the relay's own routes. */
    readonly context: AccountContext;
    readonly machines: Machines;
    readonly sessions: Sessions;
    readonly attachments: Attachments;
    readonly settings: Settings;
    readonly profile: AccountProfile;
    readonly projects: Projects;
    readonly artifacts: Artifacts;
    readonly friends: Friends;
    readonly feed: Feed;
    readonly usage: Usage;
    readonly notifications: Notifications;
    /** The listener hears what the app does. Returns a function that stops listening. */
    listen(listener: AccountListener): () => void;
    /** Sends an ephemeral that belongs to no stored record ("usage", "session-event"). */
    sendEphemeral(ephemeral: Ephemeral): void;
    /** Sockets of this account that are connected now. */
    connections(): { appState: AppState }[];
    /**
     * Copies the computers, sessions, documents and settings. The returned function plays a relay that was restored
     * from that copy after a disaster: whatever is newer is gone, nobody is told, and updates are numbered on from the
     * copy.
     */
    backUp(): () => void;
}

/** Registers a handler; the returned function removes this one only. */
export function serve(calls: Map<string, CallHandler>, id: string, handler: CallHandler): () => void {
    calls.set(id, handler);
    return () => {
        if (calls.get(id) === handler) {
            calls.delete(id);
        }
    };
}
