import { t } from '@/text/t';
import { textOrEmpty } from '@/utils/values/fields';
import type { Metadata } from '@/wire/metadata';
import {
    kezCanReadFiles,
    kezCanSearchFiles,
    kezCanUseShell,
    kezCanWriteFiles,
    kezHasRpcMethod,
} from '../agents/kezCapabilities';
import { apiSocket } from '../relay/socket/apiSocket';
import type { Reading } from '../relay/socket/socketClient';
import { folded } from './callAnswers';
import { isOnWindows, metadataOf } from './sessionMetadata';
import { commandFor } from './shellCommand';

/** The exit code of a command whose computer did not answer. */
export const NOT_REACHED = -1 as const;

export interface BashRequest {
    /** Quote every path and every other foreign text in it with `quoteShellPath`. */
    command: string;
    cwd?: string;
    timeout?: number;
}

export interface BashResult {
    success: boolean;
    stdout: string;
    stderr: string;
    exitCode: number;
    error?: string;
}

/**
 * Takes the place of an answer where the computer's shell would misread the command, which is not sent then. It says
 * nothing, so that the caller's own words show.
 */
export const NOT_SENT: BashResult = { success: false, stdout: '', stderr: '', exitCode: 126 };

interface FileResult {
    success: boolean;
    error?: string;
    /** Set only if the computer did not answer. */
    exitCode?: typeof NOT_REACHED;
}

export interface ReadFileResult extends FileResult {
    /** The bytes in base64. */
    content?: string;
    /** SHA-256 in hex. */
    hash?: string;
}

interface WriteFileResult extends FileResult {
    hash?: string;
}

export interface RipgrepResult extends FileResult {
    /** One path a line. */
    stdout?: string;
}

type Gate = (metadata: Metadata | null | undefined) => boolean;

/** A call that never throws. What the session does not offer is refused without asking the computer. */
function call<T>(
    sessionId: string,
    method: string,
    parameters: unknown,
    gate: Gate,
    refusal: string,
    fold: (error: string) => T,
    reads: Reading = 'at length',
): Promise<T> {
    return folded(async () => {
        if (!gate(metadataOf(sessionId))) throw new Error(refusal);
        return apiSocket.sessionRPC<T>(sessionId, method, parameters, { reads });
    }, fold);
}

const failedFile = (error: string) => ({ success: false, error, exitCode: NOT_REACHED });

/** The error for a working folder that does not exist. It reads as if the shell itself were missing. */
const NO_FOLDER = /^spawn .+ ENOENT$/;

export const lacksFolder = ({ success, error, stderr }: BashResult): boolean =>
    !success && NO_FOLDER.test((textOrEmpty(error) || textOrEmpty(stderr)).trim());

export async function sessionBash(sessionId: string, request: BashRequest, reads?: Reading): Promise<BashResult> {
    const command = commandFor(isOnWindows(sessionId), request.command);
    if (command === null) return NOT_SENT;
    const parameters = { ...request, command };
    const refusal = 'Shell access is not available for this session';
    const fold = (error: string) => ({ success: false, stdout: '', stderr: error, exitCode: NOT_REACHED, error });
    const answer = await call<BashResult>(sessionId, 'bash', parameters, kezCanUseShell, refusal, fold, reads);
    return answer && lacksFolder(answer) ? { ...answer, stderr: '', error: t('files.folderGone') } : answer;
}

export function sessionReadFile(sessionId: string, path: string): Promise<ReadFileResult> {
    const refusal = 'File reading is not available for this session';
    return call<ReadFileResult>(sessionId, 'readFile', { path }, kezCanReadFiles, refusal, failedFile);
}

/**
 * `content` holds the new bytes in base64. `expectedHash` is the hash of the file when it was last read: the computer
 * refuses the write if the file has changed since.
 */
export function sessionWriteFile(
    sessionId: string,
    path: string,
    content: string,
    expectedHash?: string,
): Promise<WriteFileResult> {
    const refusal = 'File writing is not available for this session';
    const parameters = { path, content, expectedHash };
    return call<WriteFileResult>(sessionId, 'writeFile', parameters, kezCanWriteFiles, refusal, failedFile);
}

export function sessionRipgrep(sessionId: string, args: string[], cwd?: string): Promise<RipgrepResult> {
    const refusal = 'File search is not available for this session';
    return call<RipgrepResult>(sessionId, 'ripgrep', { args, cwd }, kezCanSearchFiles, refusal, failedFile);
}

export function sessionGetDirectoryTree(sessionId: string, path: string, maxDepth: number): Promise<FileResult> {
    const method = 'getDirectoryTree';
    const refusal = 'Directory tree is not advertised by this Kez session';
    return call<FileResult>(sessionId, method, { path, maxDepth }, lists(method), refusal, failedFile);
}

export function sessionListDirectory(sessionId: string, path: string): Promise<FileResult> {
    const method = 'listDirectory';
    const refusal = 'Directory listing is not advertised by this Kez session';
    return call<FileResult>(sessionId, method, { path }, lists(method), refusal, failedFile);
}

const lists =
    (method: string): Gate =>
    (metadata) =>
        kezHasRpcMethod(metadata, method);
