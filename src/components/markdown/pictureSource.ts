import { holdsPixels } from '@/utils/addresses/holdsPixels';
import { isHttpMarkdownLink } from './webLinks';

type PictureSource =
    /** The address holds the picture itself. */
    | { kind: 'inline'; uri: string }
    /** Fetching it tells its host whatever the address holds, from inside the phone's network. */
    | { kind: 'web'; uri: string; host: string }
    /** The picture view reads some other addresses as orders to paint, of any size, and throws at others. */
    | { kind: 'none' };

export function readPictureSource(url: string): PictureSource {
    if (holdsPixels(url)) return { kind: 'inline', uri: url };
    if (!isHttpMarkdownLink(url)) return { kind: 'none' };
    try {
        // Written out anew, so that whoever fetches it finds the host that the person was shown.
        const { href, host } = new URL(url);
        return { kind: 'web', uri: href, host };
    } catch {
        return { kind: 'none' };
    }
}
