/*
 * Writes one of three states of the account's profile. Each write names all four fields, so the
 * result does not depend on which state came before: `name` sets the avatar to `null` and thereby
 * clears an earlier picture.
 */
import { encodeBase64 } from '@/encryption/base64';
import { THUMBHASH } from '../../media/samples';
import { drawBadge } from '../../scratch/png';
import { choice, type Scene } from '../scene';

/**
 * Used for the drawing as well as for the declared width and height, so that the two agree.
 */
const SIZE = 180;

export const profile: Scene = {
    name: 'profile',
    usage: 'picture|name|none',
    help: "The account's profile: with GitHub and a picture, with GitHub alone, empty",
    run: async ({ account }, [given]) => {
        const kind = choice(given, ['picture', 'name', 'none']);
        if (kind === 'none') {
            account.profile.write({ firstName: null, lastName: null, avatar: null, github: null });
            return 'The profile is empty';
        }
        // The picture is inside the URL itself, as base64, so no file has to be served for it.
        const url = `data:image/png;base64,${encodeBase64(drawBadge(SIZE, [46, 110, 168], [250, 214, 130]))}`;
        account.profile.write({
            firstName: 'Ada',
            lastName: 'Quill',
            avatar:
                kind === 'picture' ? { url, path: 'ada.png', width: SIZE, height: SIZE, thumbhash: THUMBHASH } : null,
            github: { id: 1, login: 'ada', name: 'Ada Quill', avatar_url: '', bio: 'Teaches engines to weave' },
        });
        return 'The profile is that of Ada Quill';
    },
};
