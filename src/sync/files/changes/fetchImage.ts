import { t } from '@/text/t';
import { quoteShellPath } from '@/utils/paths/quoteShellPath';
import { textOrEmpty } from '@/utils/values/fields';
import { sessionBash, sessionReadFile } from '../../ops/sessionFiles';
import {
    askFileVersion,
    buildPrintShortCommand,
    MOST_AT_ONCE,
    readPieces,
    readPrintedVersion,
    type TextVersion,
} from '../longFile';
import type { ImageSides } from './diffListItem';
import { FetchFailure, requireFetched } from './fetchFailure';
import type { FetchOptions } from './fetchOptions';
import { buildGitShowBase64Command, buildGitShowCommand } from './gitCommands';
import { imageDataUri } from './imageFiles';

const TIMEOUT_MS = 8_000;

type Side = keyof ImageSides;

/** The checksums of the sides that came in pieces. */
const checksums = new WeakMap<ImageSides, Partial<Record<Side, string>>>();

interface Picture {
    sessionId: string;
    cwd: string;
    /** The picture's path in the last commit, relative to `cwd`. Null for a new picture. */
    before: string | null;
    /** The picture's path on the computer. Null for a deleted picture. */
    after: string | null;
}

/**
 * Fails unless both sides can be read. With one side missing, a changed picture would look like a new or a deleted one.
 */
export async function fetchImage(
    { sessionId, cwd, before, after }: Picture,
    { held, signal }: FetchOptions,
): Promise<{ kind: 'image' } & ImageSides> {
    const told: Partial<Record<Side, string>> = {};

    async function readLong(side: Side, path: string, print: string, version: TextVersion): Promise<string | null> {
        told[side] = version.checksum;
        const image = held?.image;
        if (image && version.checksum && checksums.get(image)?.[side] === version.checksum) return image[side];
        const { pieces } = requireFetched(await readPieces({ sessionId, print }, version, signal));
        return imageDataUri(path, pieces.join(''));
    }

    async function readBefore(path: string): Promise<string | null> {
        const print = buildGitShowCommand(path);
        const command = buildPrintShortCommand(print, buildGitShowBase64Command(path));
        const answer = await sessionBash(sessionId, { command, cwd, timeout: TIMEOUT_MS });
        if (!answer.success) throw new FetchFailure(answer, t('files.failedToRead'));
        const long = readPrintedVersion(answer.stdout);
        return long ? readLong('before', path, print, long) : imageDataUri(path, textOrEmpty(answer.stdout));
    }

    async function readAfter(path: string): Promise<string | null> {
        const { version } = requireFetched(await askFileVersion({ sessionId, path }));
        if (version && version.bytes > MOST_AT_ONCE) {
            return readLong('after', path, `cat ${quoteShellPath(path)}`, version);
        }
        const answer = await sessionReadFile(sessionId, path);
        if (!answer.success) throw new FetchFailure(answer, t('files.failedToRead'));
        return imageDataUri(path, textOrEmpty(answer.content));
    }

    const sides = await Promise.all([before && readBefore(before), after && readAfter(after)]);
    const image = { kind: 'image' as const, before: sides[0], after: sides[1] };
    checksums.set(image, told);
    return image;
}
