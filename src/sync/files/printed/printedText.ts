import { random } from '@/platform/cryptography/random';
import { t } from '@/text/t';
import { textOrEmpty } from '@/utils/values/fields';
import { type BashResult, NOT_REACHED, sessionBash } from '../../ops/sessionFiles';
import { isOnWindows, metadataOf } from '../../ops/sessionMetadata';
import { readFileText } from '../readFileText';
import { type HeldText, HeldTexts, type TextVersion } from './heldTexts';

/**
 * A longer text comes in pieces. While one long answer is on its way, no sign of life gets past it, and after some time
 * without such a sign the relay takes the phone for gone. Computers and relays may refuse a very long one altogether.
 */
export const MOST_AT_ONCE = 393_216;
/** A multiple of three, so that the base64 of a piece needs no padding. */
const PIECE_BYTES = 196_608;
/** No file, patch or picture beyond this is shown. */
export const MOST_BYTES = 10 * 1024 * 1024;
/** Long enough for git to list a huge repository, and to read a whole text for its checksum. A call waits a little longer. */
const TIMEOUT_MS = 40_000;
/** Where a piece takes no longer than this, the next one is asked for while it is on its way. */
const GOOD_LINE_MS = 1_000;

let mark: string | undefined;

/**
 * Begins the line by which a computer tells a text's version. Made anew at each start of the app, so that no text can
 * begin like this, whoever wrote it.
 */
export function versionMark(): string {
    mark ??= `ombrix-${random.uuid().slice(0, 8)}`;
    return mark;
}

/** What a command prints in the session's folder, however long it is, and what becomes of it. */
export interface PrintedText<Content> {
    sessionId: string;
    /**
     * Prints a short text itself, but of a long one only its version. `held` is the checksum of the text that is held
     * here: of that one, too, the version is enough.
     */
    ask(held: string): string;
    /** Asks in another way where the shell cannot answer. */
    askElse?(failed: BashResult): Promise<BashResult>;
    /** Prints the whole text again, for each of its pieces. */
    print(version: TextVersion): string;
    /** Follows the last piece, to remove what `print` has read from. */
    cleanUp?: string;
    mostBytes: number;
    /** Names what `read` returns, because the same text may be wanted in another form. */
    form: 'text' | 'patch' | 'picture' | 'list';
    /** Gets a short text as `ask` has printed it, and a long one in pieces, each of them valid base64 by itself. */
    read(arrived: string | readonly string[]): Content | Promise<Content>;
    /** Gets the first piece of a long text. If this returns content, the others are not fetched. */
    readStart?(letters: string): Promise<{ is: Content } | undefined>;
}

export type Fetched<Content> =
    | { kind: 'read'; content: Content }
    | { kind: 'tooLarge' }
    /** `error` may be empty. `exitCode` is `NOT_REACHED` also for a text that was replaced again and again while it came. */
    | { kind: 'failed'; error: string; exitCode?: number };

const heldTexts = new HeldTexts();

/** Reads a patch or a list. Null if it is not text after all. */
export const plainText = async (arrived: string | readonly string[]): Promise<string | null> =>
    typeof arrived === 'string' ? arrived : readFileText(arrived);

const run = (sessionId: string, command: string) =>
    sessionBash(sessionId, { command, cwd: metadataOf(sessionId)?.path, timeout: TIMEOUT_MS });

const failed = ({ error, stderr, exitCode }: BashResult): Fetched<never> => ({
    kind: 'failed',
    error: textOrEmpty(error) || textOrEmpty(stderr),
    exitCode,
});

const keyOf = ({ sessionId, form, ask }: PrintedText<unknown>) => [sessionId, form, ask('')].join('\n');

/**
 * Builds the question for what `print` prints. A shell that does not understand it prints every text itself, and that of
 * Windows is asked for nothing else. `printShort` may print a short text in another form.
 */
export const askPrinted = (sessionId: string, print: string, printShort = print): string =>
    isOnWindows(sessionId)
        ? printShort
        : `version=$(${print} 2>/dev/null | cksum) && test \${version#* } -gt ${MOST_AT_ONCE} && echo ${versionMark()} $version || ${printShort}`;

/** Where the answer is a version, `rest` is what follows it: a short text, or nothing. */
function readVersion(stdout: string): { version: TextVersion; rest: string } | null {
    if (!stdout.startsWith(versionMark())) return null;
    const end = `${stdout}\n`.indexOf('\n');
    const told = /^\S+ (\d+) (\d+)\s*$/.exec(stdout.slice(0, end));
    const version = told && { checksum: `${told[1]} ${told[2]}`, bytes: Number(told[2]) };
    return version && { version, rest: stdout.slice(end + 1) };
}

/** The first answer about a text, which `readAnswer` completes. */
export async function askForText<Content>(text: PrintedText<Content>): Promise<BashResult> {
    const held = heldTexts.find(keyOf(text));
    const answer = await run(text.sessionId, text.ask(held?.content ? held.version.checksum : ''));
    return answer.success || !text.askElse ? answer : text.askElse(answer);
}

interface Options {
    /** After this signal no more pieces are fetched. */
    signal?: AbortSignal;
}

export async function readAnswer<Content>(
    text: PrintedText<Content>,
    answer: BashResult,
    { signal }: Options = {},
    attempts = 3,
): Promise<Fetched<Content>> {
    const { success, stdout, exitCode } = answer;
    // Some computers call a command a success whatever its exit code.
    if (!success || typeof stdout !== 'string' || (exitCode && !stdout.trim())) return failed(answer);
    const told = readVersion(stdout);
    if (!told) return { kind: 'read', content: await text.read(stdout) };
    const { version, rest } = told;
    const key = keyOf(text);
    const held = heldTexts.open(key, version);
    if (rest || version.bytes === 0) {
        held.content ??= { is: await text.read(rest) };
    } else if (!held.content) {
        if (version.bytes > text.mostBytes) return { kind: 'tooLarge' };
        const failure = await readPieces(text, key, held, signal);
        if (failure === 'changed') {
            if (attempts > 1) return readAnswer(text, await askForText(text), { signal }, attempts - 1);
            return { kind: 'failed', error: t('files.failedToRead'), exitCode: NOT_REACHED };
        }
        if (failure) return failure;
    }
    heldTexts.keep(key, held);
    return { kind: 'read', content: held.content!.is as Content };
}

export const fetchText = async <Content>(text: PrintedText<Content>, options?: Options): Promise<Fetched<Content>> =>
    readAnswer(text, await askForText(text), options);

/** Reads a text piece by piece, and sets its content. */
async function readPieces<Content>(
    text: PrintedText<Content>,
    key: string,
    held: HeldText,
    signal: AbortSignal | undefined,
): Promise<Fetched<never> | 'changed' | undefined> {
    const count = Math.ceil(held.version.bytes / PIECE_BYTES);
    // Nothing else may still be read while the last piece cleans up.
    const alone = text.cleanUp ? count - 1 : count;
    let ahead: Promise<Piece> | undefined;
    for (let index = 0, isGoodLine = false; index < count && !held.content; index++) {
        const coming = ahead ?? fetchPiece(text, held, index);
        ahead = isGoodLine && index + 1 < alone ? fetchPiece(text, held, index + 1) : undefined;
        const piece = await coming;
        if (piece.kind === 'changed') return 'changed';
        if (piece.kind === 'failed') return failed(piece.answer);
        isGoodLine = piece.isQuick;
        heldTexts.keep(key, held);
        if (signal?.aborted) return { kind: 'failed', error: 'Called off' };
        // Somebody else may have read the text to its end meanwhile.
        if (index === 0) held.content ??= await text.readStart?.(piece.letters);
    }
    held.content ??= { is: await text.read(held.pieces) };
    held.pieces = [];
    return undefined;
}

type Piece =
    | { kind: 'piece'; letters: string; isQuick: boolean }
    | { kind: 'failed'; answer: BashResult }
    /** Another version has taken the text's place. */
    | { kind: 'changed' };

async function fetchPiece(text: PrintedText<unknown>, held: HeldText, index: number): Promise<Piece> {
    const { version, pieces, coming } = held;
    const known = pieces[index];
    if (known !== undefined) return { kind: 'piece', letters: known, isQuick: false };
    const begun = Date.now();
    const shared = coming.get(index);
    // No `await` if nobody has asked yet: it would let a second caller come this far before `coming` is set.
    let answer = shared && (await shared);
    if (!answer?.success) {
        const asked = run(text.sessionId, buildReadPieceCommand(text, version, index));
        coming.set(index, asked);
        answer = await asked;
        coming.delete(index);
    }
    if (!answer.success) return { kind: 'failed', answer };
    const [letters = '', ...told] = textOrEmpty(answer.stdout).split(' ');
    const length = 4 * Math.ceil(Math.min(PIECE_BYTES, version.bytes - index * PIECE_BYTES) / 3);
    if (letters.length !== length || told.join(' ') !== version.checksum) return { kind: 'changed' };
    pieces[index] = letters;
    return { kind: 'piece', letters, isQuick: Date.now() - begun < GOOD_LINE_MS };
}

/**
 * The checksum comes last, so that any change before the piece is read is noticed. Line breaks are removed, because an
 * answer without escapes is parsed faster (`parseLongJson`).
 */
function buildReadPieceCommand(text: PrintedText<unknown>, version: TextVersion, index: number): string {
    const print = text.print(version);
    const from = index * PIECE_BYTES;
    const piece = `${print} | tail -c +${from + 1} | head -c ${Math.min(PIECE_BYTES, version.bytes - from)} | base64`;
    const cleanUp = from + PIECE_BYTES >= version.bytes && text.cleanUp ? `${text.cleanUp}; ` : '';
    return `{ ${piece}; printf ' '; ${print} | cksum; ${cleanUp}} | tr -d '\\n'`;
}
