/*
 * Starts a Kez session that cannot be steered and leaves it in a turn.
 */
import type { Scene } from '../scene';

export const noSteering: Scene = {
    name: 'no-steering',
    help: 'A Kez session at work that takes no message until it is stopped: the send button is locked',
    run: async (computer) => {
        const session = await computer.startSession({ harness: 'kez', title: 'Not to be steered' });
        // Done before the turn begins, so the session is not at work while it could still be
        // steered.
        await session.record.updateMetadata(({ capabilities }) => {
            if (capabilities) capabilities.steering = false;
        });
        // Not awaited, because the turn stays open and would hold back the scene's answer.
        void session.play(async (turn) => {
            await turn.say('I will not be disturbed until this is done.');
            await turn.stay();
        });
        return `Session ${session.id}`;
    },
};
