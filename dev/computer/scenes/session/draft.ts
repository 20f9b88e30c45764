/*
 * Writes a draft into the metadata of a Kez session, and starts such a session if the current one
 * has another harness.
 */
import type { Scene } from '../scene';

export const draft: Scene = {
    name: 'draft',
    usage: '[words]',
    help: 'Somebody types on the computer, in the current Kez session or a new one: the composer follows',
    run: async (computer, words) => {
        const current = await computer.session();
        const session =
            current.harness === 'kez'
                ? current
                : await computer.startSession({ harness: 'kez', title: 'Shared draft' });
        await session.record.updateMetadata((metadata) => {
            // A draft carries modes along with its text, so they come from the previous draft or
            // else from the last mode.
            const modes = metadata.draft ?? metadata.lastMode;
            if (!modes) throw new Error(`Session ${session.id} has no modes for a draft`);
            metadata.draft = { ...modes, text: words.join(' ') || 'Begun on the computer' };
            // The time must grow even if the clock does not: with 5000 stored and a clock at 4990,
            // it becomes 5001.
            metadata.draftUpdatedAt = Math.max(Date.now(), (metadata.draftUpdatedAt ?? 0) + 1);
        });
        return `Session ${session.id} has a draft`;
    },
};
