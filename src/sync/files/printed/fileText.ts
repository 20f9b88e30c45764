import { quoteShellPath } from '@/utils/paths/quoteShellPath';
import { textOrEmpty } from '@/utils/values/fields';
import { kezCanUseShell } from '../../agents/kezCapabilities';
import { NOT_REACHED, sessionReadFile } from '../../ops/sessionFiles';
import { metadataOf } from '../../ops/sessionMetadata';
import { MOST_AT_ONCE, MOST_BYTES, type PrintedText, versionMark } from './printedText';

/**
 * Of a file beyond the limit only the length is told. Without `base64` the command has to fail by itself: the exit code
 * of a pipe is that of its last program.
 */
function askFile(path: string, mostBytes: number): string {
    const file = quoteShellPath(path);
    return [
        `test -f ${file} && bytes=$(wc -c < ${file}) && if test $bytes -gt ${mostBytes}`,
        `then echo ${versionMark()} 0 $bytes; elif ! command -v base64 > /dev/null; then false`,
        `elif test $bytes -le ${MOST_AT_ONCE}; then head -c $bytes < ${file} | base64 | tr -d '\\n'`,
        `else version=$(head -c $bytes < ${file} | cksum) && echo ${versionMark()} $version; fi`,
    ].join('; ');
}

interface FileOnComputer extends Partial<Pick<PrintedText<unknown>, 'mostBytes'>> {
    sessionId: string;
    path: string;
}

/**
 * A file as it is now, in base64. Where there is no shell, or one that knows none of these commands, as on Windows, the
 * computer reads the file itself. A question that was lost never leads to that: the file may be long.
 */
export const fileText = <Content>(
    { sessionId, path, mostBytes = MOST_BYTES }: FileOnComputer,
    rest: Pick<PrintedText<Content>, 'form' | 'read' | 'readStart'>,
): PrintedText<Content> => ({
    sessionId,
    ask: () => askFile(path, mostBytes),
    askElse: async (answer) => {
        if (answer.exitCode === NOT_REACHED && kezCanUseShell(metadataOf(sessionId))) return answer;
        const { success, content, error, exitCode } = await sessionReadFile(sessionId, path);
        const isRead = success && typeof content === 'string';
        return {
            success: isRead,
            stdout: textOrEmpty(content),
            stderr: '',
            exitCode: exitCode ?? (isRead ? 0 : 1),
            error: textOrEmpty(error),
        };
    },
    print: ({ bytes }) => `head -c ${bytes} < ${quoteShellPath(path)}`,
    mostBytes,
    ...rest,
});
