import { holdsPixels } from '@/utils/addresses/holdsPixels';
import { isHttpMarkdownLink } from './webLinks';

type PictureSource =
    /** The address holds the picture itself. */
    | { kind: 'inline'; uri: string }
    /** Fetching the picture tells its host whatever the address holds, from inside the phone's network. */
    | { kind: 'web'; uri: string; host: string }
    /**
     * Not a picture that may be shown. Some other addresses make the picture view paint a picture of any size, and
     * others make it throw.
     */
    | { kind: 'none' };

export function readPictureSource(url: string): PictureSource {
    if (holdsPixels(url)) return { kind: 'inline', uri: url };
    if (!isHttpMarkdownLink(url)) return { kind: 'none' };
    try {
        // `URL` writes the address anew, so that the picture is fetched from the same host that the user was shown.
        const { href, host } = new URL(url);
        return { kind: 'web', uri: href, host };
    } catch {
        return { kind: 'none' };
    }
}
