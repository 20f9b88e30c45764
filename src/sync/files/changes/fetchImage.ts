import { t } from '@/text/t';
import { fileText } from '../printed/fileText';
import { askPrinted, fetchText, MOST_BYTES, type PrintedText } from '../printed/printedText';
import type { ImageSides } from './diffListItem';
import { requireFetched } from './fetchFailure';
import { buildGitShowBase64Command, buildGitShowCommand } from './gitCommands';
import { imageDataUri } from './imageFiles';

interface Picture {
    sessionId: string;
    /** The picture's path in the last commit, relative to the session's folder. Null for a new picture. */
    before: string | null;
    /** The picture's path on the computer. Null for a deleted picture. */
    after: string | null;
}

const asPicture = (path: string): Pick<PrintedText<string | null>, 'form' | 'read'> => ({
    form: 'picture',
    read: (arrived) => imageDataUri(path, typeof arrived === 'string' ? arrived : arrived.join('')),
});

const committed = (sessionId: string, path: string): PrintedText<string | null> => ({
    sessionId,
    ask: () => askPrinted(sessionId, buildGitShowCommand(path), buildGitShowBase64Command(path)),
    print: () => buildGitShowCommand(path),
    mostBytes: MOST_BYTES,
    ...asPicture(path),
});

/**
 * Fails unless both sides can be read. With one side missing, a changed picture would look like a new or a deleted one.
 */
export async function fetchImage(
    { sessionId, before, after }: Picture,
    signal?: AbortSignal,
): Promise<{ kind: 'image' } & ImageSides> {
    const fetchSide = async (side: PrintedText<string | null>) =>
        requireFetched(await fetchText(side, { signal }), t('diff.binaryFile'));
    const sides = await Promise.all([
        before && fetchSide(committed(sessionId, before)),
        after && fetchSide(fileText({ sessionId, path: after }, asPicture(after))),
    ]);
    return { kind: 'image', before: sides[0], after: sides[1] };
}
