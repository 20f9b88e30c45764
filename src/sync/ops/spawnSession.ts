import { encodeBase64 } from '@/encryption/base64';
import { errorMessage } from '@/utils/errors/errorMessage';
import { engineAccess } from '../engineAccess';
import { apiSocket } from '../relay/socket/apiSocket';
import { NoAnswerError, NoLineError } from '../relay/socket/socketClient';
import { sessionOf } from '../storage/sessionOf';
import { LINE_PATIENCE_MS, readable } from './callAnswers';

/** Where the Kez harness starts a session, if not in a plain folder. */
export type JorviAgentTarget =
    | { kind: 'newWorkspace'; projectId: string }
    | { kind: 'project'; id: string }
    | { kind: 'workspace'; id: string }
    | { kind: 'bot'; name: string };

export interface SpawnSessionOptions {
    machineId: string;
    directory?: string;
    /** The user has agreed to create the folder if it is missing. */
    approvedNewDirectoryCreation?: boolean;
    agent?: string;
    permissionMode?: string;

    // For every agent but Kez.
    modelMode?: string;
    effortLevel?: string;

    // For Kez. Requests that repeat the same `clientRequestId` start only one session.
    clientRequestId?: string;
    providerId?: string;
    modelId?: string;
    effort?: string;
    jorviAgentTarget?: JorviAgentTarget;

    // To go on with a conversation that the agent itself keeps.
    resumeClaudeSessionId?: string;
    resumeCodexThreadId?: string;
    parentSessionId?: string;
    forkedFromMessageId?: string;
    isSideChat?: boolean;
}

export interface FailedCall {
    type: 'error';
    errorMessage: string;
    /** No answer came, or one that could not be read. The computer may have done what it was asked for all the same. */
    isUncertain?: true;
    /** The request went out, and nothing came back. */
    isUnanswered?: true;
    /** The request did not go out. */
    isUnsent?: true;
}

export type SpawnSessionResult =
    | { type: 'success'; sessionId: string }
    | { type: 'requestToApproveDirectoryCreation'; directory: string }
    /** The session is still being made. Repeat the same call after this time to learn more. */
    | { type: 'pending'; retryAfterMs?: number }
    | FailedCall;

export const failed = (message: string): FailedCall => ({ type: 'error', errorMessage: message });
const uncertain = (message: string): FailedCall => ({ ...failed(message), isUncertain: true });

/** The result for a call that threw: whether the request has left the phone, and may have had its effect. */
function failedWith(error: unknown, fallback: string): FailedCall {
    const message = errorMessage(error, fallback);
    if (error instanceof NoLineError) return { ...failed(message), isUnsent: true };
    const failure = uncertain(message);
    return error instanceof NoAnswerError ? { ...failure, isUnanswered: true } : failure;
}

/**
 * Sessions that computers have returned to this device. Each belongs to the start that asked for it, so no other start
 * may claim it.
 */
export const namedSessions = new Set<string>();

/** `answerMs` limits the wait for an answer when a request is repeated whose session should exist by now. */
export async function machineSpawnNewSession(
    options: SpawnSessionOptions,
    answerMs?: number,
): Promise<SpawnSessionResult> {
    const isKez = options.agent === 'kez';
    if (isKez && !options.clientRequestId) return failed('Kez session creation requires a client request ID');
    if (options.jorviAgentTarget && !isKez) {
        return failed('Ombrix Agent catalog targets require the Ombrix Agent harness');
    }
    try {
        const request = spawnRequest(options);
        const answer = await apiSocket.machineRPC(options.machineId, 'spawn-jorvi-session', request, {
            lineMs: LINE_PATIENCE_MS,
            answerMs,
        });
        const result = normalizeSpawnSessionResult(answer);
        if (result.type === 'success') namedSessions.add(result.sessionId);
        return result;
    } catch (error) {
        return failedWith(error, 'Failed to spawn session');
    }
}

/** Undefined fields are left out when the request is written as JSON. */
function spawnRequest(options: SpawnSessionOptions): object {
    const { agent, directory, approvedNewDirectoryCreation = false, permissionMode, clientRequestId } = options;
    if (agent !== 'kez') {
        return {
            type: 'spawn-in-directory',
            directory,
            approvedNewDirectoryCreation,
            agent,
            permissionMode,
            modelMode: options.modelMode,
            effortLevel: options.effortLevel,
            resumeClaudeSessionId: options.resumeClaudeSessionId,
            resumeCodexThreadId: options.resumeCodexThreadId,
            parentSessionId: options.parentSessionId,
            forkedFromMessageId: options.forkedFromMessageId,
            isSideChat: options.isSideChat,
        };
    }
    const configuration = {
        permissionMode: permissionMode || undefined,
        providerId: options.providerId || undefined,
        modelId: options.modelId || undefined,
        // An empty `effort` is a choice of its own, so `effortLevel` does not replace it.
        effort: (options.effort ?? options.effortLevel) || undefined,
    };
    if (options.jorviAgentTarget) {
        return {
            type: 'jorvi-agent-spawn',
            clientRequestId,
            target: options.jorviAgentTarget,
            agentConfiguration: { type: 'jorvi-agent', ...configuration },
        };
    }
    return {
        type: 'spawn-in-directory',
        agent,
        directory,
        approvedNewDirectoryCreation,
        clientRequestId,
        ...configuration,
    };
}

export function normalizeSpawnSessionResult(answer: unknown, fallback = 'Failed to spawn session'): SpawnSessionResult {
    const record = answer as { type?: unknown; errorMessage?: unknown; message?: unknown } | null;
    if (typeof record !== 'object' || typeof record?.type !== 'string') {
        return uncertain('The machine answered with something Ombrix could not read.');
    }
    if (record.type !== 'error') return record as SpawnSessionResult;
    const texts = [record.errorMessage, record.message, fallback];
    return failed(texts.find((text): text is string => typeof text === 'string' && text !== '')!);
}

export async function machineResumeSession({
    machineId,
    sessionId,
    model,
    permissionMode,
}: {
    machineId: string;
    sessionId: string;
    model?: string | null;
    permissionMode?: string;
}): Promise<SpawnSessionResult> {
    const failure = 'Failed to resume session';
    try {
        const request = { sessionId, model, permissionMode, ...resumeFallback(machineId, sessionId) };
        const answer = await apiSocket.machineRPC<{ error?: string }>(machineId, 'resume-jorvi-session', request, {
            lineMs: LINE_PATIENCE_MS,
        });
        const { error } = readable(answer);
        return error ? failed(error) : normalizeSpawnSessionResult(answer, failure);
    } catch (error) {
        return failedWith(error, failure);
    }
}

/**
 * What a computer needs to restore a session that it has forgotten. This includes the session's key, so only the
 * session's own computer gets it.
 */
function resumeFallback(machineId: string, sessionId: string) {
    const session = sessionOf(sessionId);
    if (!session?.metadata) return { fallbackReason: 'client-has-no-session-row' };
    const { metadataVersion, agentStateVersion, seq } = session;
    if (session.metadata.machineId !== machineId) return { fallbackReason: 'client-session-machine-mismatch' };
    const { encryption: keys } = engineAccess();
    const dataKey = keys.getSessionDataKey(sessionId);
    if (!dataKey) return { fallbackReason: 'client-has-no-data-key' };
    const metadata = keys.getSessionEncryption(sessionId)?.openedMetadata.get(metadataVersion) ?? session.metadata;
    const encryption = { encryptionKey: encodeBase64(dataKey), encryptionVariant: 'dataKey' };
    return {
        fallback: { metadata, metadataVersion, agentStateVersion, seq, ...encryption },
        fallbackReason: 'ok',
    };
}
