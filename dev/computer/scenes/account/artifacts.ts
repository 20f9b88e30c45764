/*
 * Creates encrypted artifacts in the account, and removes the last one on request. `writeArtifact`
 * seals header and body with one fresh seal and stores its data key beside them; the
 * `artifact-edit` scene uses it too. The scene calls it four times in turn, which fixes the order
 * of the artifacts, and then overwrites one body so that it no longer opens.
 */
import { random } from '@/platform/cryptography/random';
import type { Computer } from '../../computer';
import { choice, type Scene } from '../scene';

/** Stores a document as another client of the account would. Resolves to its id. */
export async function writeArtifact({ account, keys }: Computer, header: object, body: string | null): Promise<string> {
    const seal = keys.newSeal();
    // Not every seal has a data key. Without one stored in the artifact, there would be nothing to
    // recover this fresh seal from.
    if (!seal.dataEncryptionKey) throw new Error('Artifacts need a computer that makes data keys');
    return account.artifacts.create({
        id: random.uuid(),
        header: await seal.seal(header),
        body: await seal.seal({ body }),
        dataEncryptionKey: seal.dataEncryptionKey,
    }).id;
}

const CHECKLIST = '## Before the release\n\n1. Run `npm test`\n2. Tag the commit\n3. Tell **everybody**\n';

export const artifacts: Scene = {
    name: 'artifacts',
    usage: 'many|delete',
    help: 'Several documents, among them a draft and an unreadable one; or another client deletes the newest',
    run: async (computer, [given]) => {
        const { artifacts: held } = computer.account;
        if (choice(given, ['many', 'delete']) === 'delete') {
            const newest = held.list().at(-1);
            // An empty list is no error: nothing is removed and the scene says so.
            if (newest) held.remove(newest.id);
            return newest ? `Artifact ${newest.id} is gone` : 'There is no artifact';
        }
        await writeArtifact(computer, { title: 'Half a thought', draft: true }, 'Not listed');
        await writeArtifact(computer, { title: null }, 'A note without a title');
        const damaged = await writeArtifact(computer, { title: 'Damaged in transit' }, 'Lost');
        // The body is sealed anew under a different seal, whose data key is not passed along. The
        // header keeps its old seal, so the title can still be read while the body cannot.
        held.write(damaged, { body: await computer.keys.newSeal().seal({ body: 'Under another key' }) });
        await writeArtifact(computer, { title: 'Release checklist', sessions: [] }, CHECKLIST);
        return 'Three documents are listed at /artifacts; a draft is not';
    },
};
