/*
 * Asks the session's agent over RPC for the Git state and for either side of a changed file. A
 * request goes out through `ask`, which turns a failed call into a `FetchFailure`. The raw answer
 * then goes through `successOf`, which returns the parsed data or throws a plain `Error`, so the
 * class of the error tells silence from a refusal. `getJorviAgentGitState` checks by itself that
 * the session supports the methods. `readSide` does not, so its caller has to run `requireKezGit`
 * first.
 */
import type { z } from 'zod';
import { errorMessage } from '@/utils/errors/errorMessage';
import {
    FileAnswerSchema,
    FileAtRevisionAnswerSchema,
    GitStateAnswerSchema,
    JorviAgentGitFailureSchema,
    type JorviAgentGitState,
} from '@/wire/kezGit';
import { kezCanReadFiles, kezHasRpcMethod } from '../../agents/kezCapabilities';
import { isKezMetadataV1, type MaybeMetadata } from '../../agents/kezMetadata';
import { NOT_REACHED } from '../../ops/sessionFiles';
import { metadataOf } from '../../ops/sessionMetadata';
import { apiSocket } from '../../relay/socket/apiSocket';
import { FetchFailure } from './fetchFailure';

export const JORVI_AGENT_GIT_METHODS = ['gitState', 'readFile', 'readFileAtRevision'] as const;

export function supportsJorviAgentGit(metadata: MaybeMetadata): boolean {
    return (
        isKezMetadataV1(metadata) &&
        kezCanReadFiles(metadata) &&
        JORVI_AGENT_GIT_METHODS.every((method) => kezHasRpcMethod(metadata, method))
    );
}

export function requireKezGit(sessionId: string): void {
    if (!supportsJorviAgentGit(metadataOf(sessionId)))
        throw new Error('Git changes are not available for this session.');
}

/** Throws a `FetchFailure` if no answer has come. */
async function ask(sessionId: string, method: string, parameters: object): Promise<unknown> {
    try {
        return await apiSocket.sessionRPC(sessionId, method, parameters, { reads: 'at length' });
    } catch (cause) {
        throw new FetchFailure({ error: errorMessage(cause, ''), exitCode: NOT_REACHED });
    }
}

/**
 * The failure schema is tried only once the success schema has not matched. The agent's own words
 * are thrown if the answer parses as a failure, and `invalid` if it fits neither schema.
 */
function successOf<Answer>(answer: unknown, schema: z.ZodType<Answer>, invalid: string): Answer {
    const success = schema.safeParse(answer);
    if (success.success) return success.data;
    throw new Error(JorviAgentGitFailureSchema.safeParse(answer).data?.error ?? invalid);
}

/** Throws errors whose messages are meant for the user. */
export async function getJorviAgentGitState(sessionId: string): Promise<JorviAgentGitState> {
    requireKezGit(sessionId);
    const answer = await ask(sessionId, 'gitState', {});
    return successOf(answer, GitStateAnswerSchema, 'Ombrix Agent returned an invalid Git state.').git;
}

export interface FileSide {
    path: string;
    /** In base64, as the harness says. That is still to be checked. */
    content: string;
}

export async function readSide(
    sessionId: string,
    side: 'before' | 'after',
    path: string,
    revision: string,
): Promise<FileSide> {
    // Method, parameters and schema are chosen as one tuple so that they cannot be mixed up. The
    // 'after' side is the file as it is now, so `revision` is not sent for it.
    const [method, parameters, schema] =
        side === 'before'
            ? (['readFileAtRevision', { path, revision }, FileAtRevisionAnswerSchema] as const)
            : (['readFile', { path }, FileAnswerSchema] as const);
    const answer = await ask(sessionId, method, parameters);
    const invalid = 'Ombrix Agent returned an invalid file response.';
    return { path, content: successOf<{ content: string }>(answer, schema, invalid).content };
}
