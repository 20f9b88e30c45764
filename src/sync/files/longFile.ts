import { t } from '@/text/t';
import { quoteShellPath } from '@/utils/paths/quoteShellPath';
import { textOrEmpty } from '@/utils/values/fields';
import { sessionBash } from '../ops/sessionFiles';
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

export type Fetched<T> =
    | ({ kind: 'read' } & T)
    | { kind: 'failed'; error: string; exitCode?: number }
    /** Another version has taken the text's place while it was read. */
    | { kind: 'changed' };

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

/** Null if the computer's shell cannot tell, as on Windows. */
export async function askFileVersion({ sessionId, path }: FileOnComputer): Promise<TextVersion | null> {
    const { success, stdout } = await ask(sessionId, buildFileVersionCommand(path));
    const told = success && typeof stdout === 'string' && /^\s*(\d+)\s*(?:(\d+ \d+)\s*)?$/.exec(stdout);
    return told ? { bytes: Number(told[1]), checksum: told[2] ?? '' } : null;
}

/** The version of what a command prints. Null if the computer's shell cannot tell. */
export async function askPrintedVersion({ sessionId, print }: Printed): Promise<TextVersion | null> {
    const { success, stdout } = await ask(sessionId, `${print} | cksum`);
    return success ? readPrintedVersion(stdout) : null;
}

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
 * The pieces that have arrived of the texts that were begun last. After a lost connection, reading goes on from there.
 */
const begun = new Map<string, readonly string[]>();
/** A list of changes fetches this many diffs at a time. */
const MOST_BEGUN = 4;

function keepBegun(key: string, pieces: readonly string[]): void {
    begun.delete(key);
    begun.set(key, pieces);
    const [oldest] = begun.keys();
    if (begun.size > MOST_BEGUN && oldest !== undefined) begun.delete(oldest);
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
    const pieces = [...(begun.get(key) ?? [])];
    for (let from = 0, index = 0; from < bytes; from += PIECE_BYTES, index++) {
        if (index === pieces.length) {
            const command = buildReadPieceCommand(print, bytes, from);
            const { success, stdout, error, exitCode } = await ask(sessionId, command);
            if (!success) return { kind: 'failed', error: textOrEmpty(error) || t('files.failedToRead'), exitCode };
            const [letters = '', ...told] = textOrEmpty(stdout).split(' ');
            const length = 4 * Math.ceil(Math.min(PIECE_BYTES, bytes - from) / 3);
            if (letters.length !== length || told.join(' ') !== checksum) return { kind: 'changed' };
            pieces.push(letters);
            keepBegun(key, [...pieces]);
        }
        if (signal?.aborted) return { kind: 'failed', error: 'Called off' };
        if (index === 0 && wantsMore && !(await wantsMore(pieces[0]!))) return { kind: 'read', pieces };
    }
    begun.delete(key);
    return { kind: 'read', pieces };
}
