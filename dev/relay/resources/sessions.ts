/*
 * Keeps the sessions of one account in memory, each with its entry, transcript and full picture,
 * and answers the routes that list, archive and delete them. Methods that need an existing session
 * find it through `known`, which refuses an unknown id before anything is altered. They then
 * change the live entry in place and tell the app through the account context: lasting changes by
 * `push`, activity by `sendEphemeral`. `get` and `list` hand out those same live entries, so a
 * caller sees later writes in them.
 */
import { type AccountContext, serve } from '../accountContext';
import { accountRoute, found, type Route } from '../http/route';
import type {
    CallHandler,
    NewMessage,
    NewSession,
    Sealed,
    SessionEntry,
    StoredMessage,
    WriteResult,
} from '../relayTypes';
import { writeVersioned } from '../versioned';
import { Transcript } from './transcript';

/**
 * The picture stays outside `entry`, so neither the session list nor a push built from the entry
 * carries its bytes.
 */
interface Stored {
    entry: SessionEntry;
    transcript: Transcript;
    picture: Uint8Array | undefined;
}

export class Sessions {
    private stored = new Map<string, Stored>();
    /** Removed sessions. One that is created again gets higher versions: the app caches decrypted values by version. */
    private removed = new Map<string, SessionEntry>();

    constructor(private context: AccountContext) {}

    /**
     * Returns a function that puts the sessions back as they are now.
     */
    backUp(): () => void {
        const copyOf = (stored: ReadonlyMap<string, Stored>) =>
            new Map(
                Array.from(stored, ([id, { entry, transcript, picture }]) => [
                    id,
                    { entry: { ...entry }, transcript: transcript.copy(), picture },
                ]),
            );
        // Copied here so that later in-place writes to live entries don't reach the backup, and
        // copied again on restore so that the same backup can be restored repeatedly. Entries are
        // copied one level deep, which is enough while their fields are replaced and not altered
        // inside.
        const stored = copyOf(this.stored);
        return () => {
            this.stored = copyOf(stored);
        };
    }

    /** Pushes "new-session", but no "activity": that follows when the agent calls `setActivity`. */
    create(session: NewSession): SessionEntry {
        const id = session.id ?? this.context.newId();
        // Only live sessions block an id; that of a removed session can be used again.
        if (this.stored.has(id)) {
            throw new Error(`Session ${id} exists`);
        }
        // Versions go on from the removed entry. One removed at `metadataVersion` 3 comes back
        // with 4. With an earlier `agentStateVersion` of 2 it gets 3 if it starts with a state,
        // but stays at 2 if the state is null. `avatarVersion` is kept as it was, because the next
        // `setAvatar` raises it.
        const earlier = this.removed.get(id);
        const createdAt = session.createdAt ?? this.context.now();
        const updatedAt = session.updatedAt ?? createdAt;
        const agentState = session.agentState ?? null;
        const entry: SessionEntry = {
            id,
            seq: 0,
            createdAt,
            updatedAt,
            active: session.active ?? false,
            activeAt: updatedAt,
            metadata: session.metadata,
            metadataVersion: (earlier?.metadataVersion ?? 0) + 1,
            agentState,
            agentStateVersion: (earlier?.agentStateVersion ?? 0) + (agentState === null ? 0 : 1),
            dataEncryptionKey: session.dataEncryptionKey,
            avatar: null,
            avatarVersion: earlier?.avatarVersion ?? 0,
            projectId: session.projectId ?? null,
        };
        // Stored before the push, so that code reacting to the push can already find the session.
        this.stored.set(id, { entry, transcript: new Transcript(), picture: undefined });
        this.context.push(entry, () => ({
            t: 'new-session',
            id,
            createdAt: entry.createdAt,
            updatedAt: entry.updatedAt,
            projectId: entry.projectId,
        }));
        // `push` has just set `updatedAt` to now, but a session from the past keeps its place in the lists.
        entry.updatedAt = updatedAt;
        return entry;
    }

    get(sessionId: string): SessionEntry | undefined {
        return this.stored.get(sessionId)?.entry;
    }

    list(): SessionEntry[] {
        return Array.from(this.stored.values(), ({ entry }) => entry);
    }

    /** Without `expectedVersion` the write always wins. Pushes "update-session". */
    writeMetadata(sessionId: string, value: Sealed, expectedVersion?: number): WriteResult<Sealed> {
        return this.write(sessionId, 'metadata', value, expectedVersion);
    }

    /**
     * Null is a value to be written like any other, and goes through the same version check.
     */
    writeAgentState(sessionId: string, value: Sealed | null, expectedVersion?: number): WriteResult<Sealed | null> {
        return this.write(sessionId, 'agentState', value, expectedVersion);
    }

    /**
     * No version is checked, so the last call wins; null clears the field.
     */
    setProject(sessionId: string, projectId: string | null): void {
        this.change(sessionId, { projectId });
    }

    /** Pushes the picture's `preview`; `picture` is the full one, for download. Null removes both. */
    setAvatar(sessionId: string, avatar: { preview: Sealed; picture: Uint8Array } | null): void {
        const stored = this.known(sessionId);
        // Removing an avatar raises the version too: after version 2, null gives version 3 with no
        // avatar, and the next picture gets 4. No two pictures share a version that way.
        const version = (stored.entry.avatarVersion ?? 0) + 1;
        // Set directly and not through `change`, which would copy the bytes into the entry and
        // push them.
        stored.picture = avatar?.picture;
        this.change(sessionId, {
            avatar: avatar && { ref: this.context.newId(), preview: avatar.preview, version },
            avatarVersion: version,
        });
    }

    /** Sends "activity", dated with the computer's time `at` if given. The session list always has the relay's time. */
    setActivity(
        sessionId: string,
        { active, thinking, at }: { active: boolean; thinking: boolean; at?: number },
    ): void {
        // Goes past `change`, so no "update-session" is pushed for mere activity.
        const { entry } = this.known(sessionId);
        entry.active = active;
        entry.activeAt = this.context.now();
        this.context.sendEphemeral({
            type: 'activity',
            id: sessionId,
            active,
            activeAt: at ?? entry.activeAt,
            thinking,
        });
    }

    /** Stores messages in order and pushes a "new-message" for each, unless `silent`, which is for long histories. */
    append(sessionId: string, messages: NewMessage[], options?: { silent?: boolean }): StoredMessage[] {
        const { entry, transcript } = this.known(sessionId);
        // `append` destructures `newId` and `now` from the context, so both must work when called
        // without their `this`.
        const appended = transcript.append(messages, this.context);
        // A repeated `localId` is still answered with its stored message, but not pushed again:
        // after "a" and "b", posting "b" and "c" pushes only "c".
        for (const { message, isNew } of appended) {
            if (isNew && !options?.silent) {
                this.context.push(entry, () => ({ t: 'new-message', sid: sessionId, message }));
            }
        }
        return appended.map(({ message }) => message);
    }

    /**
     * This is the transcript's own list and not a copy, so it grows with later messages.
     */
    messages(sessionId: string): readonly StoredMessage[] {
        return this.transcript(sessionId).messages;
    }

    /** Pushes "delete-session". */
    remove(sessionId: string): void {
        // `known` runs first, so an unknown id throws before anything is removed. The entry is
        // kept for its versions alone.
        this.removed.set(sessionId, this.known(sessionId).entry);
        this.stored.delete(sessionId);
        // Without this, the handler would stay registered for a session that is gone.
        this.context.calls.delete(sessionId);
        this.context.push(null, () => ({ t: 'delete-session', sid: sessionId }));
    }

    /**
     * The call inside reaches the imported `serve`, not this method. The handler is registered
     * under the session id, the key by which `remove` drops it.
     */
    serve(sessionId: string, handler: CallHandler): () => void {
        return serve(this.context.calls, sessionId, handler);
    }

    transcript(sessionId: string): Transcript {
        return this.known(sessionId).transcript;
    }

    picture(sessionId: string): Uint8Array | undefined {
        return this.known(sessionId).picture;
    }

    /**
     * `Name` ties the type of the value to the field, so null passes for `agentState` only if the
     * entry's type allows it there.
     */
    private write<Name extends 'metadata' | 'agentState'>(
        sessionId: string,
        name: Name,
        value: SessionEntry[Name],
        expectedVersion?: number,
    ): WriteResult<SessionEntry[Name]> {
        const { entry } = this.known(sessionId);
        const written = writeVersioned<Name, SessionEntry[Name]>(entry, name, value, expectedVersion);
        // A write on an old version changes nothing and must not be pushed; the caller gets the
        // result with the current version and value instead.
        if (written.result === 'success') {
            this.context.push(entry, () => ({
                t: 'update-session',
                id: sessionId,
                [name]: { version: written.version, value },
            }));
        }
        return written;
    }

    /**
     * The same `changes` go into the entry and, spread out, into the pushed update, so pass only
     * fields that the app may receive in that form.
     */
    private change(sessionId: string, changes: Partial<SessionEntry>): void {
        const { entry } = this.known(sessionId);
        Object.assign(entry, changes);
        this.context.push(entry, () => ({ t: 'update-session', id: sessionId, ...changes }));
    }

    /**
     * Unlike `get`, which returns undefined for an unknown id, this throws, and the routes answer
     * 404.
     */
    private known(sessionId: string): Stored {
        return found(this.stored.get(sessionId), 'Session not found');
    }
}

export const sessionRoutes: Route[] = [
    accountRoute({
        method: 'GET',
        path: '/v1/sessions',
        answer: ({ account }) => ({ sessions: account.sessions.list() }),
    }),
    accountRoute({
        method: 'POST',
        path: '/v1/sessions/{id}/archive',
        answer: ({ account, params }) => {
            // Archiving only marks the session inactive; its entry and messages stay. An unknown
            // id throws here, so `tell` reports only sessions that exist.
            account.sessions.setActivity(params.id!, { active: false, thinking: false });
            account.context.tell('sessionArchived', params.id!);
            return {};
        },
    }),
    accountRoute({
        method: 'DELETE',
        path: '/v1/sessions/{id}',
        answer: ({ account, params }) => {
            // Removed before listeners are told, so they no longer find the session when they hear
            // of it.
            account.sessions.remove(params.id!);
            account.context.tell('sessionDeleted', params.id!);
            return {};
        },
    }),
];
