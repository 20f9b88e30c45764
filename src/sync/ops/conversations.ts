import { whilePatient } from '@/utils/async/time';
import { engineAccess } from '../engineAccess';
import type { AgentModes } from '../records';
import { apiSocket } from '../relay/socket/apiSocket';
import { sessionOf } from '../storage/sessionOf';
import { storage } from '../storage/storage';
import { whenKnown } from '../storage/whenKnown';
import { chosenAgentModes } from './agentModes';
import { folded, LINE_PATIENCE_MS } from './callAnswers';
import { setFirstModes } from './firstModes';
import { type FailedCall, failed, machineSpawnNewSession, type SpawnSessionResult } from './spawnSession';
import { noteStart } from './startFolders';

/**
 * Agents keep conversations of their own on the computer. Copies of them, whole or up to a point, let a new session go
 * on from there.
 */

type ClaudeCopy = { type: 'success'; newClaudeSessionId: string } | FailedCall;
type CodexCopy = { type: 'success'; newCodexThreadId: string } | FailedCall;

/** `Id` is the field that holds the agent's own id of the turn's last entry. */
type RewindPoints<Id> = { type: 'success'; points: (Id & { text: string; timestamp: number })[] } | FailedCall;

/** `result` is the field that a successful answer must have. An answer without it counts as unreadable. */
function call<T extends { type: 'success' }>(
    machineId: string,
    method: string,
    parameters: object,
    result: Exclude<keyof T, 'type'>,
    failure: string,
): Promise<T | FailedCall> {
    return folded<T | FailedCall>(
        async () => {
            const answer = await apiSocket.machineRPC<T | FailedCall>(machineId, method, parameters, {
                lineMs: LINE_PATIENCE_MS,
            });
            if (answer?.type === 'error') return failed(answer.errorMessage || failure);
            return answer?.[result] ? answer : null;
        },
        failed,
        failure,
    );
}

interface ClaudeConversation {
    machineId: string;
    directory: string;
    claudeSessionId: string;
}

interface CodexConversation {
    machineId: string;
    directory: string;
    codexThreadId: string;
}

export function claudeForkSession({ machineId, directory, claudeSessionId }: ClaudeConversation): Promise<ClaudeCopy> {
    const parameters = { directory, claudeSessionId };
    return call(machineId, 'claude-fork-session', parameters, 'newClaudeSessionId', 'Failed to fork session');
}

export function claudeDuplicateSession({
    machineId,
    directory,
    claudeSessionId,
    cutAfterUuid,
}: ClaudeConversation & { cutAfterUuid: string }): Promise<ClaudeCopy> {
    const parameters = { directory, claudeSessionId, cutAfterUuid };
    return call(machineId, 'claude-duplicate-session', parameters, 'newClaudeSessionId', 'Failed to duplicate session');
}

export function codexForkThread({ machineId, directory, codexThreadId }: CodexConversation): Promise<CodexCopy> {
    const parameters = { directory, codexThreadId };
    return call(machineId, 'codex-fork-thread', parameters, 'newCodexThreadId', 'Failed to fork Codex thread');
}

export function codexDuplicateThread({
    machineId,
    directory,
    codexThreadId,
    cutAfterItemId,
}: CodexConversation & { cutAfterItemId: string }): Promise<CodexCopy> {
    const parameters = { directory, codexThreadId, cutAfterItemId };
    return call(
        machineId,
        'codex-duplicate-thread',
        parameters,
        'newCodexThreadId',
        'Failed to duplicate Codex thread',
    );
}

export function claudeListRewindPoints({
    machineId,
    directory,
    claudeSessionId,
}: ClaudeConversation): Promise<RewindPoints<{ uuid: string }>> {
    const parameters = { directory, claudeSessionId };
    return call(machineId, 'claude-list-rewind-points', parameters, 'points', 'Failed to list rewind points');
}

export function codexListRewindPoints({
    machineId,
    directory,
    codexThreadId,
}: CodexConversation): Promise<RewindPoints<{ itemId: string }>> {
    const parameters = { directory, codexThreadId };
    return call(machineId, 'codex-list-rewind-points', parameters, 'points', 'Failed to list Codex rewind points');
}

/** The conversation of a session, from which a new session can go on. */
export type SessionForkSource = { sessionId: string } & (
    | ({ kind: 'claude' } & ClaudeConversation)
    | ({ kind: 'codex' } & CodexConversation)
);

export interface ForkOptions {
    /** Where a copy of a Claude conversation ends. */
    cutAfterUuid?: string;
    /** Where a copy of a Codex conversation ends. */
    cutAfterItemId?: string;
    forkedFromMessageId?: string;
    isSideChat?: boolean;
}

/** Copies a session's conversation and starts a new session on the copy, in the same modes. */
export function forkAndSpawn(source: SessionForkSource, options: ForkOptions = {}): Promise<SpawnSessionResult> {
    const started = startOnCopy(source, options);
    noteStart([source.directory], started);
    return started;
}

async function startOnCopy(source: SessionForkSource, options: ForkOptions): Promise<SpawnSessionResult> {
    const copy = await copyConversation(source, options);
    if (copy.type !== 'success') return failed(copy.errorMessage);
    const modes = chosenAgentModes(source.sessionId);
    const result = await machineSpawnNewSession({
        machineId: source.machineId,
        directory: source.directory,
        agent: source.kind,
        approvedNewDirectoryCreation: false,
        ...modes,
        ...('newCodexThreadId' in copy
            ? { resumeCodexThreadId: copy.newCodexThreadId }
            : { resumeClaudeSessionId: copy.newClaudeSessionId }),
        parentSessionId: source.sessionId,
        forkedFromMessageId: options.forkedFromMessageId,
        isSideChat: options.isSideChat,
    });
    if (result.type === 'success') await takeUp(source.sessionId, result.sessionId, [modes]);
    return result;
}

/**
 * Runs `work`, and returns its result together with all modes that the session had meanwhile: the computer may have
 * copied any of them into a new session.
 */
export async function withModesOf<Result>(
    sessionId: string,
    work: () => Promise<Result>,
): Promise<{ result: Result; modes: AgentModes[] }> {
    const modes = new Set<AgentModes>();
    const note = () => {
        const session = sessionOf(sessionId);
        if (session) modes.add(session);
        if (session?.metadata) modes.add(session.metadata);
    };
    note();
    const unsubscribe = storage.subscribe(note);
    try {
        return { result: await work(), modes: [...modes] };
    } finally {
        unsubscribe();
    }
}

/**
 * Gives the new session the modes that the old one has when the new one appears in the store. If that takes longer than
 * a person would wait, the modes at the end of the wait count. `asked` are the modes that the computer may have written
 * into the new session's record.
 */
export async function takeUp(from: string, to: string, asked: readonly AgentModes[]): Promise<void> {
    let modes: AgentModes | undefined;
    const taken = new Promise<void>((resolve) => {
        whenKnown(to, () => {
            setFirstModes(to, modes ?? chosenAgentModes(from), asked);
            resolve();
        });
    });
    // The relay may list the new session some seconds after the computer's answer.
    await whilePatient(sessionOf(to) ? taken : Promise.race([taken, engineAccess().ensureSessionReady(to)]));
    modes = chosenAgentModes(from);
}

export function spawnSideChat(source: SessionForkSource): Promise<SpawnSessionResult> {
    return forkAndSpawn(source, { isSideChat: true });
}

function copyConversation(
    source: SessionForkSource,
    { cutAfterUuid, cutAfterItemId }: ForkOptions,
): Promise<ClaudeCopy | CodexCopy> {
    if (source.kind === 'codex') {
        return cutAfterItemId ? codexDuplicateThread({ ...source, cutAfterItemId }) : codexForkThread(source);
    }
    return cutAfterUuid ? claudeDuplicateSession({ ...source, cutAfterUuid }) : claudeForkSession(source);
}
