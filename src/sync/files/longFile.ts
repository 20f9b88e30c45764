import { t } from '@/text/t';
import { quoteShellPath } from '@/utils/paths/quoteShellPath';
import { textOrEmpty } from '@/utils/values/fields';
import { sessionBash } from '../ops/sessionFiles';
import { metadataOf } from '../ops/sessionMetadata';
import { TOO_LARGE } from './changes/previewLimits';
import { readFileText } from './readFileText';

/**
 * A longer file comes in pieces. No sign of life gets past an answer that is on its way, and after some time without one
 * the relay gives the phone up.
 */
export const MOST_AT_ONCE = 393_216;
/** A multiple of three: pieces in base64 can then be joined as they are. */
const PIECE_BYTES = 196_608;
const MOST_BYTES = 10 * 1024 * 1024;
/** The computer reads the whole file for its checksum. */
const TIMEOUT_MS = 20_000;

export interface FileOnComputer {
    sessionId: string;
    path: string;
}

/** A file as it is at one moment. What is written behind its end later does not belong to it. */
export interface FileVersion {
    bytes: number;
    /** Changes with the content. A file that is too large to be shown has none. */
    checksum: string;
}

export type FetchedFile =
    /** Null for what is not text. */
    | { kind: 'read'; text: string | null }
    | { kind: 'failed'; error: string }
    /** Another version has taken its place meanwhile. */
    | { kind: 'changed' };

export const buildFileVersionCommand = (path: string): string => {
    const file = quoteShellPath(path);
    const checksum = `test $bytes -gt ${MOST_BYTES} || head -c $bytes < ${file} | cksum`;
    return `test -f ${file} && bytes=$(wc -c < ${file}) && echo $bytes && { ${checksum}; }`;
};

/** The checksum comes last, so a change up to the reading of the piece is seen. In one line, an answer is opened faster. */
export const buildReadPieceCommand = (path: string, bytes: number, from: number): string => {
    const file = quoteShellPath(path);
    const length = Math.min(PIECE_BYTES, bytes - from);
    const piece = `tail -c +${from + 1} < ${file} | head -c ${length} | base64`;
    return `{ ${piece}; printf ' '; head -c ${bytes} < ${file} | cksum; } | tr -d '\\n'`;
};

const ask = ({ sessionId }: FileOnComputer, command: string) =>
    sessionBash(sessionId, { command, cwd: metadataOf(sessionId)?.path, timeout: TIMEOUT_MS });

/** Null where no shell can tell, as on Windows. */
export async function askFileVersion(file: FileOnComputer): Promise<FileVersion | null> {
    const { success, stdout } = await ask(file, buildFileVersionCommand(file.path));
    const told = success && typeof stdout === 'string' && /^\s*(\d+)\s*(?:(\d+ \d+)\s*)?$/.exec(stdout);
    return told ? { bytes: Number(told[1]), checksum: told[2] ?? '' } : null;
}

/** What has come of the file that was begun last. Whoever loses the line goes on from there. */
let begun: FileOnComputer & { checksum: string; pieces: readonly string[] } = {
    sessionId: '',
    path: '',
    checksum: '',
    pieces: [],
};

/** `onStart` is given the first lines while the rest is on its way. Of what is not text nothing more is fetched. */
export async function readLongFile(
    file: FileOnComputer,
    { bytes, checksum }: FileVersion,
    onStart?: (lines: string) => void,
    signal?: AbortSignal,
): Promise<FetchedFile> {
    if (!checksum) return { kind: 'failed', error: TOO_LARGE };
    const isBegun = begun.sessionId === file.sessionId && begun.path === file.path && begun.checksum === checksum;
    const pieces = isBegun ? [...begun.pieces] : [];
    for (let from = 0, index = 0; from < bytes; from += PIECE_BYTES, index++) {
        if (index === pieces.length) {
            const { success, stdout, error } = await ask(file, buildReadPieceCommand(file.path, bytes, from));
            if (!success) return { kind: 'failed', error: textOrEmpty(error) || t('files.failedToRead') };
            const [letters = '', ...told] = textOrEmpty(stdout).split(' ');
            const length = 4 * Math.ceil(Math.min(PIECE_BYTES, bytes - from) / 3);
            if (letters.length !== length || told.join(' ') !== checksum) return { kind: 'changed' };
            pieces.push(letters);
            begun = { ...file, checksum, pieces: [...pieces] };
        }
        if (signal?.aborted) return { kind: 'failed', error: 'Called off' };
        if (index > 0) continue;
        const start = await readFileText(pieces[0]!);
        if (start === null) return { kind: 'read', text: null };
        onStart?.(start.slice(0, start.lastIndexOf('\n') + 1) || start);
    }
    begun = { ...begun, pieces: [] };
    return { kind: 'read', text: await readFileText(pieces.join('')) };
}
