/*
 * Appends a line with the current time to the body of the last artifact in the account's list, or
 * creates a first artifact when the list is empty. The existing body has to be opened before it
 * can be extended, so the scene fails if the computer's keys do not open it.
 */
import type { Scene } from '../scene';
import { writeArtifact } from './artifacts';

export const artifactEdit: Scene = {
    name: 'artifact-edit',
    help: 'Another client changes the newest artifact; without one it creates the first',
    run: async (computer) => {
        const { account, keys } = computer;
        const newest = account.artifacts.list().at(-1);
        if (!newest) {
            const id = await writeArtifact(
                computer,
                { title: 'Release notes', sessions: [] },
                '# Release notes\n\n- Sign-in is quicker\n',
            );
            return `Artifact ${id} is there`;
        }
        // The artifact's own seal opens the body and also seals the new one, so the data key
        // stored with the artifact still fits.
        const seal = await keys.sealOf(newest);
        const body = (await seal?.open(newest.body)) as { body: string | null } | null;
        if (!seal || !body) throw new Error(`Artifact ${newest.id} does not open`);
        const time = new Date().toLocaleTimeString();
        // Passes only a body; the header is not part of this write. A `null` body counts as empty
        // text.
        account.artifacts.write(newest.id, {
            body: await seal.seal({ body: `${body.body ?? ''}\nChanged at ${time}` }),
        });
        return `Artifact ${newest.id} has changed`;
    },
};
