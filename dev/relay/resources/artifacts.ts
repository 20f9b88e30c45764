/*
 * Keeps one account's artifacts in memory and serves them over HTTP. The routes reach the store
 * through `account.artifacts`, and each change to it is also pushed through the account's context.
 * Header and body carry separate versions, so the update route compares the caller's expected
 * versions before it writes, whereas `write` itself compares nothing.
 */
import { z } from 'zod';
import type { AccountContext } from '../accountContext';
import { id, sealed, version } from '../http/fields';
import { accountRoute, found, Refusal, type Route } from '../http/route';
import type { ArtifactEntry, Sealed } from '../relayTypes';
import { writeVersioned } from '../versioned';

const NOT_FOUND = 'Artifact not found';

export class Artifacts {
    private entries = new Map<string, ArtifactEntry>();

    constructor(private context: AccountContext) {}

    /**
     * Copies twice: once now, so that later writes don't reach the backup, and again at each
     * restore, so that writes after a restore leave the backup intact and the returned function
     * can be called repeatedly.
     */
    backUp(): () => void {
        const entries = structuredClone(this.entries);
        return () => {
            this.entries = structuredClone(entries);
        };
    }

    create(artifact: Pick<ArtifactEntry, 'id' | 'header' | 'body' | 'dataEncryptionKey'>): ArtifactEntry {
        if (this.entries.has(artifact.id)) {
            throw new Refusal(409, 'Artifact ID already exists');
        }
        const now = this.context.now();
        // Both versions start at 1, so the first update of a part has to expect 1.
        const entry = { ...artifact, headerVersion: 1, bodyVersion: 1, seq: 0, createdAt: now, updatedAt: now };
        this.entries.set(entry.id, entry);
        this.context.push(entry, () => {
            // The pushed record names the id `artifactId`; everything else, including the key and
            // both versions, sits beside it at the top level.
            const { id: artifactId, ...fields } = entry;
            return { t: 'new-artifact', artifactId, ...fields };
        });
        return entry;
    }

    get(artifactId: string): ArtifactEntry | undefined {
        return this.entries.get(artifactId);
    }

    list(): ArtifactEntry[] {
        return [...this.entries.values()];
    }

    /** Writes whatever the stored version is. Pushes "update-artifact". */
    write(artifactId: string, changes: { header?: Sealed; body?: Sealed }): ArtifactEntry {
        const entry = found(this.entries.get(artifactId), NOT_FOUND);
        // Gathers the parts that were written, each with its new version. A change of the header
        // alone pushes `header` and leaves `body` out, so the receiver can tell which part is
        // unchanged.
        const pushed: Record<string, unknown> = {};
        for (const part of ['header', 'body'] as const) {
            const value = changes[part];
            if (value !== undefined) {
                pushed[part] = { value, version: writeVersioned(entry, part, value).version };
            }
        }
        this.context.push(entry, () => ({ t: 'update-artifact', artifactId, ...pushed }));
        return entry;
    }

    remove(artifactId: string): void {
        // An unknown id ends here with a 404, so nothing is pushed for it.
        found(this.entries.get(artifactId), NOT_FOUND);
        this.entries.delete(artifactId);
        this.context.push(null, () => ({ t: 'delete-artifact', artifactId }));
    }
}

const path = '/v1/artifacts/{id}';
const part = { header: sealed, body: sealed };
const expected = { expectedHeaderVersion: version, expectedBodyVersion: version };

export const artifactRoutes: Route[] = [
    accountRoute({
        method: 'GET',
        path: '/v1/artifacts',
        // Bodies are left out of the list; a caller gets them by reading a single artifact.
        answer: ({ account }) => account.artifacts.list().map(({ body: _, ...listed }) => listed),
    }),
    accountRoute({
        method: 'POST',
        path: '/v1/artifacts',
        body: z.object({ id, ...part, dataEncryptionKey: sealed }),
        answer: ({ account, body }) => {
            // The caller has just sent header, body and key, so the answer holds only the rest:
            // id, versions, `seq` and times.
            const { header: _, body: __, dataEncryptionKey: ___, ...created } = account.artifacts.create(body);
            return created;
        },
    }),
    accountRoute({
        method: 'GET',
        path,
        answer: ({ account, params }) => found(account.artifacts.get(params.id!), NOT_FOUND),
    }),
    accountRoute({
        method: 'POST',
        path,
        body: z
            .object({ ...part, ...expected })
            .partial()
            .refine(
                ({ header, body, expectedHeaderVersion, expectedBodyVersion }) =>
                    (header ?? body) !== undefined &&
                    (header === undefined) === (expectedHeaderVersion === undefined) &&
                    (body === undefined) === (expectedBodyVersion === undefined),
                'Every part needs the version that it was based on',
            ),
        answer: async ({ account, params, body, faults, names }) => {
            const artifact = found(account.artifacts.get(params.id!), NOT_FOUND);
            // The part on which a conflict is played. When both parts are sent it is the header,
            // and a mismatch there is enough to reject the whole update.
            const raced = body.header === undefined ? 'body' : 'header';
            await faults.playConflict(
                names,
                {
                    accountId: account.id,
                    kind: raced === 'header' ? 'artifactHeader' : 'artifactBody',
                    id: artifact.id,
                    value: artifact[raced],
                },
                (value) => value !== null && account.artifacts.write(artifact.id, { [raced]: value }),
            );
            // Read only after the await, so that a write made in the meantime counts. If the
            // caller expects header version 3 and a played conflict has raised it to 4, the
            // comparison below sees 4 and the update is turned down.
            const { headerVersion, bodyVersion } = artifact;
            // A part that isn't sent has no expected version and falls back to the stored one, so
            // it can't cause a mismatch. Both parts are compared before either is written: a stale
            // body also keeps a fresh header from being stored.
            if (
                (body.expectedHeaderVersion ?? headerVersion) !== headerVersion ||
                (body.expectedBodyVersion ?? bodyVersion) !== bodyVersion
            ) {
                // An ordinary answer, not a `Refusal`. It carries neither the stored versions nor
                // the values, so the caller has to read the artifact to learn them.
                return { success: false, error: 'version-mismatch' };
            }
            const { header, body: text } = body;
            // No await may come between the comparison and this write, or another request could
            // change the versions in between.
            const written = account.artifacts.write(artifact.id, { header, body: text });
            return {
                success: true,
                ...(header !== undefined && { headerVersion: written.headerVersion }),
                ...(text !== undefined && { bodyVersion: written.bodyVersion }),
            };
        },
    }),
    accountRoute({
        method: 'DELETE',
        path,
        answer: ({ account, params }) => {
            account.artifacts.remove(params.id!);
            return {};
        },
    }),
];
