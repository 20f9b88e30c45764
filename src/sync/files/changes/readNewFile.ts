import { t } from '@/text/t';
import { quoteShellPath } from '@/utils/paths/quoteShellPath';
import { markTurningSigns } from '@/utils/strings/markTurningSigns';
import { hasBinaryExtension } from '../fileKinds';
import { fileText } from '../printed/fileText';
import { fetchText, type PrintedText } from '../printed/printedText';
import { readFileText } from '../readFileText';
import { requireFetched } from './fetchFailure';
import {
    countTextLinesWithin,
    inspectBase64,
    MAX_GIT_PREVIEW_BYTES,
    MAX_GIT_PREVIEW_LINES,
    TOO_LARGE,
    TOO_MANY_LINES,
} from './previewLimits';

export type NewFileContent = { kind: 'newFile'; contents: string } | { kind: 'message'; message: string };

const message = (words: string): NewFileContent => ({ kind: 'message', message: words });

/** Begins an answer that tells where a link leads. Base64 cannot begin like this. */
const LINK = '> ';

async function readContents(arrived: string | readonly string[]): Promise<NewFileContent> {
    if (typeof arrived === 'string' && arrived.startsWith(LINK)) {
        return message(t('diff.linkTo', { path: markTurningSigns(arrived.slice(LINK.length).trimEnd()) }));
    }
    const short = typeof arrived === 'string' && inspectBase64(arrived);
    if (short === null) throw new Error('Failed to decode file');
    // A computer that reads files without a shell does not know the limit.
    if (short && short.bytes > MAX_GIT_PREVIEW_BYTES) return message(TOO_LARGE);
    const contents = await readFileText(short ? short.padded : arrived);
    if (contents === null) return message(t('diff.binaryFile'));
    if (countTextLinesWithin(contents, MAX_GIT_PREVIEW_LINES) === null) return message(TOO_MANY_LINES);
    return { kind: 'newFile', contents };
}

/** Of a symbolic link only its end is read, even if nothing is there. */
function newFileText(sessionId: string, path: string): PrintedText<NewFileContent> {
    const text = fileText({ sessionId, path, mostBytes: MAX_GIT_PREVIEW_BYTES }, { form: 'patch', read: readContents });
    const file = quoteShellPath(path);
    return {
        ...text,
        ask: (held) => `test -L ${file} && printf '${LINK}' && readlink ${file} || { ${text.ask(held)}; }`,
    };
}

/**
 * Reads the text of a file that git does not know yet, or returns why it is not shown. Throws errors whose messages are
 * meant for the user.
 */
export async function readNewFile(sessionId: string, path: string, signal?: AbortSignal): Promise<NewFileContent> {
    if (hasBinaryExtension(path)) return message(t('diff.binaryFile'));
    const fetched = await fetchText(newFileText(sessionId, path), { signal });
    return fetched.kind === 'tooLarge' ? message(TOO_LARGE) : requireFetched(fetched, t('files.failedToRead'));
}
