/*
 * Starts a session, then changes its metadata in one update, so that its last mode names a model
 * of a provider added in the same step.
 */
import type { Scene } from '../scene';

export const withdrawnModel: Scene = {
    name: 'withdrawn-model',
    help: 'A Kez session whose model its provider no longer offers: the menu of models shows it greyed',
    run: async (computer) => {
        const session = await computer.startSession({ harness: 'kez', title: 'A withdrawn model' });
        await session.record.updateMetadata((metadata) => {
            // Without a list of providers the push is skipped, while `lastMode` is set all the
            // same.
            metadata.providers?.push({ id: 'orbit', kind: 'codex', name: 'Orbit' });
            metadata.lastMode = {
                providerId: 'orbit',
                modelId: 'o-classic',
                effort: 'medium',
                serviceTier: null,
                permissionMode: 'auto',
            };
        });
        return `Session ${session.id} runs on a model that is gone`;
    },
};
