/*
 * Keeps the artifacts in the store in step with the relay, which sees only ciphertext. The list
 * path opens headers and merges them into the store. The body path hands one whole artifact back
 * to its caller and leaves storing it to them. Writes encrypt with the artifact's data key, send
 * the result and then record the plaintext locally under the versions that the relay answered.
 * Requests and decryption leave time for pushes, so the store is read again before a result is
 * merged into it. `engine.artifactDataKeys` is shared by these paths: a key found there spares
 * another decryption.
 */
import { ArtifactEncryption, type ArtifactHeader } from '@/encryption/artifactEncryption';
import { encodeBase64 } from '@/encryption/base64';
import { log } from '@/log';
import type { HttpError } from '@/utils/errors/httpError';
import { ownEntry } from '@/utils/values/ownEntry';
import type { Artifact } from '../../records';
import {
    type ArtifactCreateResponse,
    type ArtifactRecord,
    type ArtifactUpdateRequest,
    fetchArtifact,
    fetchArtifacts,
    createArtifact as postArtifact,
    updateArtifact as postArtifactUpdate,
} from '../../relay/resources/apiArtifacts';
import type { EngineContext, SignedInAccount } from '../engineContext';
import { openBody, openDataKey, openHeader } from './artifactRecords';
import { hasLowerVersion } from './restoredRelay';
import { watchDeletions } from './whileListing';

/** The user's documents. Each is encrypted with a key of its own; header and body have their own versions. */

/**
 * The command of the artifacts' loop. It fetches only the headers: a body is loaded when somebody opens its artifact.
 */
export async function fetchArtifactsList(engine: EngineContext): Promise<void> {
    log.log('📦 fetchArtifactsList: Starting artifact sync');
    if (!engine.account) {
        log.log('📦 fetchArtifactsList: No credentials, skipping');
        return;
    }
    try {
        log.log('📦 fetchArtifactsList: Fetching artifacts from server');
        // Watching has to begin before the request goes out. An artifact that is deleted while the
        // list is under way may still be in the answer, and the filter below drops it.
        const isDeleted = watchDeletions(engine);
        // Versions are compared with what was held before the request. Compared with the present
        // store, a push that arrived meanwhile would make the list look like the answer of a relay
        // that has gone back.
        const before = engine.storage.getState().artifacts;
        const entries = await fetchArtifacts(engine.account.credentials);
        log.log(`📦 fetchArtifactsList: Received ${entries.length} artifacts from server`);

        const listed: Artifact[] = [];
        for (const entry of entries) {
            const known = ownEntry(before, entry.id);
            // With header version 5 held and 3 listed, the held versions drop to 0. The merge
            // below then finds 0 < 3 and takes the listed header.
            if (known && hasLowerVersion(entry, known, ['headerVersion', 'bodyVersion']))
                restartArtifact(engine, known);
            const artifact = await openListed(engine, entry);
            if (artifact) listed.push(artifact);
        }
        log.log(`📦 fetchArtifactsList: Successfully decrypted ${listed.length} artifacts`);
        // The artifacts are taken from the store anew, because decrypting the entries took time in
        // which pushes may have changed them.
        const { artifacts, applyArtifacts } = engine.storage.getState();
        applyArtifacts(
            listed
                .filter(({ id }) => !isDeleted(id))
                .map((artifact) => mergeListed(artifact, ownEntry(artifacts, artifact.id))),
        );
        log.log('📦 fetchArtifactsList: Artifacts applied to storage');
    } catch (error) {
        log.log(`📦 fetchArtifactsList: Error fetching artifacts: ${error}`);
        console.error('Failed to fetch artifacts:', error);
        // The error is passed on so that the caller does not take a failed fetch for a finished
        // one.
        throw error;
    }
}

/**
 * Resets the artifact's versions after the relay was restored from a backup, so that whatever it sends next counts as
 * newer.
 */
function restartArtifact({ artifactDataKeys, storage }: EngineContext, held: Artifact): void {
    // Without the key, `openListed` cannot take its shortcut, so the key and the header are both
    // decrypted again from what the relay sends.
    artifactDataKeys.delete(held.id);
    storage.getState().updateArtifact({ ...held, seq: 0, headerVersion: 0, bodyVersion: 0 });
}

/** Null for an artifact whose key cannot be decrypted. A header that is held already is not decrypted again. */
async function openListed(engine: EngineContext, entry: ArtifactRecord): Promise<Artifact | null> {
    const { id, headerVersion, bodyVersion, seq, createdAt, updatedAt } = entry;
    const stamps = { headerVersion, bodyVersion, seq, createdAt, updatedAt };
    const unopened = { id, title: null, ...stamps, isDecrypted: false };
    const held = ownEntry(engine.storage.getState().artifacts, id);
    // The unopened form is enough here, because `mergeListed` applies the same `holdsHeader` test
    // and puts the held title, sessions and draft back.
    if (engine.artifactDataKeys.has(id) && holdsHeader(held, unopened)) return unopened;
    try {
        const dataKey = await openDataKey(engine, entry);
        if (dataKey) return { ...unopened, ...(await openHeader(new ArtifactEncryption(dataKey), entry.header)) };
        console.error(`Failed to decrypt key for artifact ${id}`);
        return null;
    } catch (error) {
        console.error(`Failed to decrypt artifact ${id}:`, error);
        // An entry whose decryption throws stays in the list with a null title and `isDecrypted:
        // false`, whereas one without a usable key is left out. Either way the other entries are
        // still processed.
        return unopened;
    }
}

/**
 * Keeps what the socket has brought since the list was requested, and the loaded body unless the list names a newer
 * version.
 */
function mergeListed(listed: Artifact, held: Artifact | undefined): Artifact {
    if (!held) return listed;
    // Content and version are always carried over together; mixing them would give old content a
    // new version and hide the next change. Suppose a decrypted header 4 and body 2 are held, and
    // the list names header 3 and body 3. The held title stays with version 4, while the body is
    // dropped and version 3 is noted.
    const { title, sessions, draft, headerVersion, isDecrypted, body, bodyVersion = 0, seq, updatedAt } = held;
    return {
        ...listed,
        ...(holdsHeader(held, listed) && { title, sessions, draft, headerVersion, isDecrypted }),
        ...(bodyVersion >= (listed.bodyVersion ?? Number.POSITIVE_INFINITY) && { body, bodyVersion }),
        ...(seq > listed.seq && { seq, updatedAt }),
    };
}

/**
 * Equal versions count as held. A header that could not be decrypted does not, so the next list
 * tries it again.
 */
function holdsHeader(held: Artifact | undefined, listed: Artifact): boolean {
    return held?.isDecrypted === true && held.headerVersion >= listed.headerVersion;
}

/**
 * Does not throw: a missing account, a failed request, an unusable key and an unreadable body all
 * give null. The store's artifacts are not touched here, so a caller that wants to keep the result
 * has to add it.
 */
export async function fetchArtifactWithBody(engine: EngineContext, artifactId: string): Promise<Artifact | null> {
    if (!engine.account) return null;
    try {
        const record = await fetchArtifact(engine.account.credentials, artifactId);
        const dataKey = await openDataKey(engine, record);
        if (!dataKey) {
            console.error(`Failed to decrypt key for artifact ${artifactId}`);
            return null;
        }
        const keys = new ArtifactEncryption(dataKey);
        const { id, headerVersion, bodyVersion, seq, createdAt, updatedAt } = record;
        const header = await openHeader(keys, record.header);
        const body = await openBody(keys, record.body);
        // Only undefined means that the body could not be read. Null is a proper value, which
        // `createArtifact` and `updateArtifact` accept as a body.
        if (body === undefined) return null;
        return { id, ...header, body, headerVersion, bodyVersion, seq, createdAt, updatedAt };
    } catch (error) {
        console.error(`Failed to fetch artifact ${artifactId}:`, error);
        return null;
    }
}

/**
 * A caller that may try again has to pass the same `givenId` each time. Then an attempt whose answer was lost does not
 * lead to a second document.
 */
export async function createArtifact(
    engine: EngineContext,
    title: string | null,
    body: string | null,
    sessions?: unknown,
    draft?: boolean,
    givenId?: string,
): Promise<string> {
    try {
        const { credentials, encryption } = requireAccount(engine);
        const id = givenId ?? encryption.generateId();
        // This has to be read before the key is set below. A key that is already there shows that
        // the id was used before, which decides how a 409 is handled.
        const earlierKey = engine.artifactDataKeys.get(id);
        const dataKey = earlierKey ?? ArtifactEncryption.generateDataEncryptionKey();
        // The key is kept before anything is sent. If the answer is lost, the next attempt with
        // the same id finds it and can open what the first one stored.
        engine.artifactDataKeys.set(id, dataKey);
        const keys = new ArtifactEncryption(dataKey);
        const request = {
            id,
            header: await keys.encryptHeader({ title, sessions, draft } as ArtifactHeader),
            body: await keys.encryptBody({ body }),
            dataEncryptionKey: encodeBase64(await encryption.encryptEncryptionKey(dataKey)),
        };
        let created: ArtifactCreateResponse | null;
        try {
            created = await postArtifact(credentials, request);
        } catch (error) {
            // A 409 is taken to mean that the id exists already. With an earlier key, the document
            // found is brought up to the present contents. Otherwise it counts as created only if
            // its ciphertext is that of this very request; if not, the 409 is thrown on.
            if ((error as HttpError).status !== 409) throw error;
            const earlier = earlierKey && (await fetchArtifactWithBody(engine, id));
            if (earlier) {
                // `updateArtifact` looks the artifact up in the store and throws if it is missing,
                // so it must be added first. If title, body, sessions and draft are unchanged, the
                // update sends nothing.
                engine.storage.getState().addArtifact(earlier);
                await updateArtifact(engine, id, title, body, sessions, draft);
                return id;
            }
            created = await findOwnWrite(credentials, id, request);
            if (!created) throw error;
        }
        const { headerVersion, bodyVersion, seq, createdAt, updatedAt } = created;
        const stamps = { headerVersion, bodyVersion, seq, createdAt, updatedAt };
        engine.storage
            .getState()
            .addArtifact({ id: created.id, title, sessions, draft, body, ...stamps, isDecrypted: true });
        return id;
    } catch (error) {
        console.error('Failed to create artifact:', error);
        throw error;
    }
}

/**
 * Sends only the changed parts, each with the version that it was based on, so that a change from elsewhere is never
 * overwritten.
 */
export async function updateArtifact(
    engine: EngineContext,
    artifactId: string,
    title: string | null,
    body: string | null,
    sessions?: unknown,
    draft?: boolean,
): Promise<void> {
    try {
        const { credentials } = requireAccount(engine);
        const held = ownEntry(engine.storage.getState().artifacts, artifactId);
        if (!held) throw new Error('Artifact not found');
        // The expected header version is the one held together with the title compared below. If
        // somebody else has written since, the relay can refuse the update.
        const { keys, headerVersion, bodyVersion } = await prepareUpdate(engine, credentials, held);

        const request: ArtifactUpdateRequest = {};
        // Sessions are compared by their JSON text, so a different order of keys counts as a
        // change. Title and draft are compared strictly: a draft of false differs from an
        // undefined one.
        const isHeaderChanged =
            title !== held.title || JSON.stringify(sessions) !== JSON.stringify(held.sessions) || draft !== held.draft;
        if (isHeaderChanged) {
            request.header = await keys.encryptHeader({ title, sessions, draft } as ArtifactHeader);
            request.expectedHeaderVersion = headerVersion;
        }
        // While no body is loaded the held one is undefined, so even null counts as a change and
        // is sent.
        if (body !== held.body) {
            request.body = await keys.encryptBody({ body });
            request.expectedBodyVersion = bodyVersion;
        }
        if (!request.header && !request.body) return;

        const answer = await postArtifactUpdate(credentials, artifactId, request);
        const isConflict = answer.error === 'version-mismatch';
        // A mismatch can stem from this same update if it arrived earlier and its answer was lost.
        // The stored record then supplies the versions in place of the answer.
        const written = answer.success ? answer : isConflict && (await findOwnWrite(credentials, artifactId, request));
        if (!written) {
            throw new Error(
                isConflict
                    ? 'Artifact was modified by another client. Please refresh and try again.'
                    : 'Failed to update artifact',
            );
        }
        // Read again: either part may have been changed by others meanwhile.
        const { artifacts, updateArtifact: put } = engine.storage.getState();
        const current = ownEntry(artifacts, artifactId);
        // An artifact that was removed during the request is not put back.
        if (!current) return;
        const ownHeader = { title, sessions, draft, headerVersion: written.headerVersion ?? headerVersion };
        const ownBody = { body, bodyVersion: written.bodyVersion ?? bodyVersion };
        // If this write made header version 5 and a push has already brought 6, then 5 >= 6 fails
        // and the newer header stays. An equal version is this write itself, so its plaintext may
        // be set.
        put({
            ...current,
            ...(request.header && ownHeader.headerVersion >= current.headerVersion && ownHeader),
            ...(request.body && (ownBody.bodyVersion ?? 0) >= (current.bodyVersion ?? 0) && ownBody),
            updatedAt: engine.clock.now(),
        });
    } catch (error) {
        console.error('Failed to update artifact:', error);
        throw error;
    }
}

/**
 * Finds the data key and the versions that an update needs. It fetches the artifact if the key is missing, or the
 * body's version, which the list may leave out.
 */
async function prepareUpdate(
    engine: EngineContext,
    credentials: SignedInAccount['credentials'],
    { id, headerVersion, bodyVersion }: Artifact,
): Promise<{ keys: ArtifactEncryption; headerVersion: number; bodyVersion: number | undefined }> {
    const dataKey = engine.artifactDataKeys.get(id);
    if (dataKey && bodyVersion !== undefined) {
        return { keys: new ArtifactEncryption(dataKey), headerVersion, bodyVersion };
    }
    const record = await fetchArtifact(credentials, id);
    const openedKey = dataKey ?? (await openDataKey(engine, record));
    if (!openedKey) throw new Error('Failed to decrypt encryption key');
    // The header version stays the held one even if the fetched record has a newer one. Taking the
    // newer one would let the update replace a header that was never compared.
    return {
        keys: new ArtifactEncryption(openedKey),
        headerVersion,
        bodyVersion: bodyVersion ?? record.bodyVersion,
    };
}

/**
 * Finds out whether a write was refused because its first attempt has arrived and only the answer was lost. The stored
 * ciphertext tells, because no two encryptions are alike.
 */
async function findOwnWrite(
    credentials: SignedInAccount['credentials'],
    id: string,
    { header, body }: ArtifactUpdateRequest,
): Promise<Required<ArtifactRecord> | null> {
    // If the check itself fails, the result is null and the caller reports the refusal that led
    // here.
    const stored = await fetchArtifact(credentials, id).catch(() => null);
    // A part that was not sent is compared with itself and always matches. For an update of the
    // body alone, only the body decides.
    const isOurs = stored && (header ?? stored.header) === stored.header && (body ?? stored.body) === stored.body;
    return isOurs ? (stored as Required<ArtifactRecord>) : null;
}

/**
 * Writing without an account is an error, while the fetching functions simply return.
 */
function requireAccount({ account }: EngineContext): SignedInAccount {
    if (!account) throw new Error('Not authenticated');
    return account;
}
