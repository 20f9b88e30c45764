/*
 * Reads both sides of a changed file from the agent and turns them into text, images or a message
 * that says why there is no preview. `readJorviAgentGitFile` first checks the session, the file
 * and the base, then works out which path each side has and loads the sides together. `asText` or
 * `asImage` then measures the base64 before anything is decoded. Some obstacles come back as a
 * message, while sizes beyond the limit and invalid answers are thrown.
 */
import { decodeBase64 } from '@/encryption/base64';
import { decodeStrictUTF8 } from '@/encryption/text';
import { GitRevisionSchema, type JorviAgentGitFile, JorviAgentGitFileSchema } from '@/wire/kezGit';
import type { ImageSides } from './diffListItem';
import { imageDataUri, isImagePath } from './imageFiles';
import { type FileSide, readSide, requireKezGit } from './kezGitCalls';
import { hasTooManyTextLines, inspectBase64, MAX_GIT_PREVIEW_BYTES, TOO_LARGE, TOO_MANY_LINES } from './previewLimits';

type Message = { kind: 'message'; message: string };
export type JorviAgentFileContent =
    { kind: 'text'; oldText: string; newText: string } | ({ kind: 'image' } & ImageSides) | Message;

const message = (words: string): Message => ({ kind: 'message', message: words });
const BINARY = message('Binary file changes cannot be previewed.');

const NOT_PREVIEWED: Partial<Record<JorviAgentGitFile['status'], string>> = {
    conflicted: 'This file has unresolved conflicts and cannot be previewed.',
    submodule: 'Submodule changes cannot be previewed.',
    type_changed: 'This file changed type and cannot be previewed.',
};

export const unsupportedFileMessage = ({ status }: JorviAgentGitFile): string | null => NOT_PREVIEWED[status] ?? null;

/**
 * For a file renamed from a.txt to b.txt this gives a.txt, which is looked up at the base, while
 * `afterPathFor` gives b.txt. Null means that the side does not exist and must not be requested.
 */
export const beforePathFor = ({ status, path, previousPath }: JorviAgentGitFile): string | null =>
    status === 'added' || status === 'untracked' ? null : (previousPath ?? path);

export const afterPathFor = ({ status, path }: JorviAgentGitFile): string | null =>
    status === 'deleted' ? null : path;

/**
 * A side that does not exist counts as empty rather than invalid, so an added file is compared
 * with an empty text.
 */
function inspected(side: FileSide | null) {
    const found = inspectBase64(side?.content ?? '');
    if (!found) throw new Error('Ombrix Agent returned invalid file contents.');
    return found;
}

/**
 * Exactly 524,288 bytes still pass. One more throws.
 */
function requireSmall(bytes: number): void {
    if (bytes > MAX_GIT_PREVIEW_BYTES) throw new Error(TOO_LARGE);
}

/**
 * A zero character is valid UTF-8, so strict decoding lets it through and it needs a check of its
 * own. Callers tell text from a message by `typeof`.
 */
export function decodeUtf8(base64: string): string | Message {
    const text = decodeStrictUTF8(decodeBase64(base64));
    if (text === null) return message('This file is not valid UTF-8 text.');
    return text.includes('\0') ? message('This file contains binary data and cannot be shown as text.') : text;
}

function asText(beforeSide: FileSide | null, afterSide: FileSide | null): JorviAgentFileContent {
    const [before, after] = [inspected(beforeSide), inspected(afterSide)];
    // The limit holds for each side, so the larger one decides: 400,000 and 500,000 bytes pass
    // although their sum is above it.
    requireSmall(Math.max(before.bytes, after.bytes));
    const oldText = decodeUtf8(before.padded);
    if (typeof oldText !== 'string') return oldText;
    const newText = decodeUtf8(after.padded);
    if (typeof newText !== 'string') return newText;
    // Here both sides share one limit: 12,000 old lines leave room for 8,000 new ones.
    if (hasTooManyTextLines(oldText, newText)) return message(TOO_MANY_LINES);
    return { kind: 'text', oldText, newText };
}

function asImage(before: FileSide | null, after: FileSide | null): JorviAgentFileContent {
    const image: ImageSides = { before: null, after: null };
    for (const name of ['before', 'after'] as const) {
        const side = name === 'before' ? before : after;
        if (!side) continue;
        // The size is checked per side inside the loop, so a 'before' side that is too large
        // throws before 'after' is looked at.
        const { padded, bytes } = inspected(side);
        requireSmall(bytes);
        if (bytes === 0) return message('Image content is empty.');
        image[name] = imageDataUri(side.path, padded);
        if (image[name] === null) return BINARY;
    }
    return { kind: 'image', ...image };
}

/**
 * Reads both sides of a changed file, or returns why they are not shown. Throws errors whose messages are meant for the
 * user.
 */
export async function readJorviAgentGitFile(
    sessionId: string,
    base: string,
    file: JorviAgentGitFile,
): Promise<JorviAgentFileContent> {
    // `readSide` relies on this check and does not repeat it.
    requireKezGit(sessionId);
    if (!JorviAgentGitFileSchema.safeParse(file).success) throw new Error('Ombrix Agent returned an invalid Git file.');
    if (!GitRevisionSchema.safeParse(base).success) {
        throw new Error('Ombrix Agent returned an invalid Git comparison base.');
    }
    const unsupported = unsupportedFileMessage(file);
    if (unsupported) return message(unsupported);
    const [beforePath, afterPath] = [beforePathFor(file), afterPathFor(file)];
    // One existing side without an image path is enough to refuse, so nothing is fetched for a
    // binary file renamed from a.bin to a.png.
    if (file.binary && [beforePath, afterPath].some((path) => path !== null && !isImagePath(path))) return BINARY;

    // Waits for both sides even if one fails. Otherwise the next file would begin to load while the other side is still
    // being read.
    const [before, after] = await Promise.allSettled([
        beforePath === null ? null : readSide(sessionId, 'before', beforePath, base),
        afterPath === null ? null : readSide(sessionId, 'after', afterPath, base),
    ]);
    // If both sides fail, the error of the 'before' side is the one that is thrown.
    if (before.status === 'rejected') throw before.reason;
    if (after.status === 'rejected') throw after.reason;
    return (file.binary ? asImage : asText)(before.value, after.value);
}
