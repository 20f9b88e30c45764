/*
 * Draws a badge in random colours and hangs it on the current session or on its project. A
 * session's picture is encrypted with the session's own seal and set in the account. A project's
 * picture is registered for its path, and the session is then tied to the project's id.
 */
import { encryptBlob } from '@/encryption/blob';
import { PICTURE_PREVIEW } from '../../media/samples';
import { projectPath } from '../../records/placeIds';
import { drawBadge } from '../../scratch/png';
import { choice, type Scene } from '../scene';

export const avatar: Scene = {
    name: 'avatar',
    usage: 'session|project|none',
    help: 'A picture for the current session or its Kez project, a new one with every call',
    run: async (computer, [given]) => {
        const session = await computer.session();
        const kind = choice(given, ['session', 'project', 'none']);
        const { account, pace, places } = computer;
        if (kind === 'none') {
            // Clears only the session's own picture; a tie to a project stays.
            account.sessions.setAvatar(session.id, null);
            return `Session ${session.id} has no picture`;
        }
        // Gives 0 to 255, one part of a colour, and is called anew for each of the six parts.
        const shade = () => Math.floor(pace.random() * 256);
        const picture = drawBadge(96, [shade(), shade(), shade()], [shade(), shade(), shade()]);
        if (kind === 'session') {
            const { seal } = session.record;
            // The preview is a fixed sample; only the full picture holds the new badge.
            account.sessions.setAvatar(session.id, {
                preview: await seal.seal(PICTURE_PREVIEW),
                picture: encryptBlob(picture, seal.blobKey),
            });
            return `Session ${session.id} has a new picture`;
        }
        const id = await places.projectOf(session.path);
        // Registered before the session is tied to the project, so the picture is there by then.
        await places.register(projectPath(session.path), picture);
        account.sessions.setProject(session.id, id);
        return `Project ${id} has a new picture`;
    },
};
