import { t } from '@/text/t';
import { markTurningSigns } from '@/utils/strings/markTurningSigns';
import { textOrEmpty } from '@/utils/values/fields';
import { sessionBash } from '../../ops/sessionFiles';
import { hasBinaryExtension } from '../fileKinds';
import { readFileText } from '../readFileText';
import { FetchFailure } from './fetchFailure';
import { buildReadNewFileCommand, LINK, TOO_LONG } from './gitCommands';
import {
    countTextLinesWithin,
    inspectBase64,
    MAX_GIT_PREVIEW_BYTES,
    MAX_GIT_PREVIEW_LINES,
    TOO_LARGE,
    TOO_MANY_LINES,
} from './previewLimits';

const TIMEOUT_MS = 8_000;

export type NewFileContent = { kind: 'newFile'; contents: string } | { kind: 'message'; message: string };

const message = (words: string): NewFileContent => ({ kind: 'message', message: words });

/**
 * Reads the text of a file that git does not know yet, or returns why it is not shown. Throws errors whose messages are
 * meant for the user.
 */
export async function readNewFile(sessionId: string, cwd: string, path: string): Promise<NewFileContent> {
    if (hasBinaryExtension(path)) return message(t('diff.binaryFile'));
    const command = buildReadNewFileCommand(path, MAX_GIT_PREVIEW_BYTES);
    const answer = await sessionBash(sessionId, { command, cwd, timeout: TIMEOUT_MS });
    if (!answer.success) throw new FetchFailure(answer, t('files.failedToRead'));
    const printed = textOrEmpty(answer.stdout);
    if (printed.startsWith(LINK)) {
        return message(t('diff.linkTo', { path: markTurningSigns(printed.slice(LINK.length).trimEnd()) }));
    }
    if (printed.startsWith(TOO_LONG)) return message(TOO_LARGE);
    const found = inspectBase64(printed);
    if (!found) throw new Error('Failed to decode file');
    if (found.bytes > MAX_GIT_PREVIEW_BYTES) return message(TOO_LARGE);
    const contents = await readFileText(found.padded);
    if (contents === null) return message(t('diff.binaryFile'));
    if (countTextLinesWithin(contents, MAX_GIT_PREVIEW_LINES) === null) return message(TOO_MANY_LINES);
    return { kind: 'newFile', contents };
}
