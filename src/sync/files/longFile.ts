import { t } from '@/text/t';
import { quoteShellPath } from '@/utils/paths/quoteShellPath';
import { textOrEmpty } from '@/utils/values/fields';
import { kezCanUseShell } from '../agents/kezCapabilities';
import { type BashResult, NOT_REACHED, sessionBash } from '../ops/sessionFiles';
import { metadataOf } from '../ops/sessionMetadata';
import { TOO_LARGE } from './changes/previewLimits';
import { readFileText } from './readFileText';

/**
 * A longer file is read in pieces. While one long answer is on its way, no sign of life gets past it, and after some
 * time without such a sign the relay takes the phone for gone.
 */
export const MOST_AT_ONCE = 393_216;
/** A multiple of three, so that the base64 of a piece needs no padding. */
const PIECE_BYTES = 196_608;
const MOST_BYTES = 10 * 1024 * 1024;
/** Long enough for the computer to read the whole file for its checksum. */
const TIMEOUT_MS = 20_000;

export interface FileOnComputer {
    sessionId: string;
    path: string;
}

/** What a shell command prints in the session's folder, such as a diff. */
export interface Printed {
    sessionId: string;
    print: string;
}

/** A text as it is at one moment. What is appended to a file later does not belong to it. */
export interface TextVersion {
    bytes: number;
    /** Changes with the content. Empty for a text that is too large to be shown. */
    checksum: string;
}

type Failed = { kind: 'failed'; error: string; exitCode?: number };

export type Fetched<T> =
    | ({ kind: 'read' } & T)
    | Failed
    /** Another version has taken the text's place while it was read. */
    | { kind: 'changed' };

/**
 * `version` is null if the computer's shell cannot tell, as on Windows, or if there is no shell. Only then may the text
 * come in one answer.
 */
export type AskedVersion = { kind: 'read'; version: TextVersion | null } | Failed;

/** `text` is null for a file that is not text. */
export type FetchedText = Fetched<{ text: string | null }>;

export const buildFileVersionCommand = (path: string): string => {
    const file = quoteShellPath(path);
    const checksum = `test $bytes -gt ${MOST_BYTES} || head -c $bytes < ${file} | cksum`;
    return `test -f ${file} && bytes=$(wc -c < ${file}) && echo $bytes && { ${checksum}; }`;
};

/**
 * The checksum comes last, so that any change before the piece is read is noticed. Line breaks are removed, because an
 * answer without escapes is parsed faster (`parseLongJson`).
 */
function buildReadPieceCommand(print: string, bytes: number, from: number): string {
    const piece = `${print} | tail -c +${from + 1} | head -c ${Math.min(PIECE_BYTES, bytes - from)} | base64`;
    return `{ ${piece}; printf ' '; ${print} | cksum; } | tr -d '\\n'`;
}

const ask = (sessionId: string, command: string) =>
    sessionBash(sessionId, { command, cwd: metadataOf(sessionId)?.path, timeout: TIMEOUT_MS });

const failed = ({ error, exitCode }: BashResult): Failed => ({
    kind: 'failed',
    error: textOrEmpty(error) || t('files.failedToRead'),
    exitCode,
});

async function askVersion(
    sessionId: string,
    command: string,
    read: (stdout: unknown) => TextVersion | null,
): Promise<AskedVersion> {
    const answer = await ask(sessionId, command);
    if (answer.exitCode === NOT_REACHED && kezCanUseShell(metadataOf(sessionId))) return failed(answer);
    return { kind: 'read', version: answer.success ? read(answer.stdout) : null };
}

export const askFileVersion = ({ sessionId, path }: FileOnComputer): Promise<AskedVersion> =>
    askVersion(sessionId, buildFileVersionCommand(path), (stdout) => {
        const told = typeof stdout === 'string' && /^\s*(\d+)\s*(?:(\d+ \d+)\s*)?$/.exec(stdout);
        return told ? { bytes: Number(told[1]), checksum: told[2] ?? '' } : null;
    });

/**
 * Asks for the version of what a command prints. The braces make the command fail in the shell of Windows, even if a
 * program named "cksum" is installed there: that shell could not read the text in pieces afterwards.
 */
export const askPrintedVersion = ({ sessionId, print }: Printed): Promise<AskedVersion> =>
    askVersion(sessionId, `${print} | { cksum; }`, readPrintedVersion);

/**
 * Builds a command that prints a short text itself, but of a long text only the version. So a short text takes only one
 * answer. A shell that does not understand the question, as on Windows, prints every text itself. `printShort` may
 * print the text in another form.
 */
export const buildPrintShortCommand = (print: string, printShort = print): string =>
    `version=$(${print} 2>/dev/null | cksum) && test \${version#* } -gt ${MOST_AT_ONCE} && echo $version || ${printShort}`;

/** Null for an answer that is not a version. */
export function readPrintedVersion(stdout: unknown): TextVersion | null {
    const told = typeof stdout === 'string' && /^\s*(\d+ (\d+))\s*$/.exec(stdout);
    if (!told) return null;
    const bytes = Number(told[2]);
    return { bytes, checksum: bytes > MOST_BYTES ? '' : told[1]! };
}

/**
 * The pieces of the texts that were read last. After a lost connection, reading goes on from there. A whole text stays
 * too: what belongs to it, such as the diff of a file or the other side of a picture, may have failed.
 */
const arrived = new Map<string, readonly string[]>();
/** How many pieces are kept of all texts together. A single text has fewer. */
const MOST_PIECES = 64;

function keepPieces(key: string, pieces: readonly string[]): void {
    arrived.delete(key);
    arrived.set(key, pieces);
    let count = 0;
    for (const { length } of arrived.values()) count += length;
    for (const [oldest, { length }] of arrived) {
        if (count <= MOST_PIECES) return;
        arrived.delete(oldest);
        count -= length;
    }
}

/**
 * The pieces that are on their way. Who leaves a file and comes back waits for the same answer: on a slow line, a second
 * one would arrive only after it.
 */
const coming = new Map<string, Promise<BashResult>>();

async function askPiece(key: string, question: () => Promise<BashResult>): Promise<BashResult> {
    const onItsWay = coming.get(key);
    const earlier = onItsWay && (await onItsWay);
    if (earlier?.success) return earlier;
    const asked = question();
    coming.set(key, asked);
    const answer = await asked;
    coming.delete(key);
    return answer;
}

/** Reads a file as it was when its version was told. */
export const readLongFile = (
    { sessionId, path }: FileOnComputer,
    version: TextVersion,
    onStart?: (lines: string) => void,
    signal?: AbortSignal,
) => readLongText({ sessionId, print: `head -c ${version.bytes} < ${quoteShellPath(path)}` }, version, onStart, signal);

/**
 * `onStart` gets the first lines while the rest is on its way. If the first piece is not text, nothing more is fetched.
 */
export async function readLongText(
    printed: Printed,
    version: TextVersion,
    onStart?: (lines: string) => void,
    signal?: AbortSignal,
): Promise<FetchedText> {
    let isText = true;
    const fetched = await readPieces(printed, version, signal, async (first) => {
        const start = await readFileText(first);
        isText = start !== null;
        if (start !== null) onStart?.(start.slice(0, start.lastIndexOf('\n') + 1) || start);
        return isText;
    });
    if (fetched.kind !== 'read') return fetched;
    return { kind: 'read', text: isText ? await readFileText(fetched.pieces) : null };
}

/**
 * Each piece is valid base64 by itself. `wantsMore` gets the first piece, and decides whether the others are fetched.
 */
export async function readPieces(
    { sessionId, print }: Printed,
    { bytes, checksum }: TextVersion,
    signal?: AbortSignal,
    wantsMore?: (first: string) => Promise<boolean>,
): Promise<Fetched<{ pieces: string[] }>> {
    if (!checksum) return { kind: 'failed', error: TOO_LARGE };
    const key = [sessionId, print, checksum].join('\n');
    const pieces = [...(arrived.get(key) ?? [])];
    for (let from = 0, index = 0; from < bytes; from += PIECE_BYTES, index++) {
        if (index === pieces.length) {
            const command = buildReadPieceCommand(print, bytes, from);
            const answer = await askPiece(`${key}\n${from}`, () => ask(sessionId, command));
            if (!answer.success) return failed(answer);
            const [letters = '', ...told] = textOrEmpty(answer.stdout).split(' ');
            const length = 4 * Math.ceil(Math.min(PIECE_BYTES, bytes - from) / 3);
            if (letters.length !== length || told.join(' ') !== checksum) return { kind: 'changed' };
            pieces.push(letters);
            keepPieces(key, [...pieces]);
        }
        if (signal?.aborted) return { kind: 'failed', error: 'Called off' };
        if (index === 0 && wantsMore && !(await wantsMore(pieces[0]!))) return { kind: 'read', pieces };
    }
    return { kind: 'read', pieces };
}
