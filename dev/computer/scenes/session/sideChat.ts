/*
 * Starts a session in the directory of the current one, linked to it through metadata, then
 * chooses the parent so that later commands do not mean the side chat.
 */
import type { Scene } from '../scene';

export const sideChat: Scene = {
    name: 'side-chat',
    help: 'A side chat of the current session, which must not show in the lists',
    run: async (computer) => {
        const parent = await computer.session();
        const { id } = await computer.startSession({
            path: parent.path,
            metadata: { isSideChat: true, parentSessionId: parent.id },
        });
        computer.choose(parent);
        return `Session ${id} is a side chat of ${parent.id}`;
    },
};
