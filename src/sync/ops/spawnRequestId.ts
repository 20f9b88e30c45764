import { random } from '@/platform/cryptography/random';

/**
 * Only one session is started at a time. Trying again with the same choices keeps the request id, so that it cannot
 * make a second session. Other choices get a new id and stop the earlier session, unless somebody has used it.
 */
interface SpawnRequest {
    signature: string;
    clientRequestId: string;
    /** The session that was started for this request, once its id is known. */
    started?: { sessionId: string; abandon: () => void; release: () => void };
}

let current: SpawnRequest | null = null;

interface SpawnChoices {
    machineId?: string | null;
    agent: string;
    place: string;
    worktree?: string | null;
    modelKey?: string | null;
    permissionMode?: string | null;
    effort?: string | null;
    /** Only for the start of a new bot. */
    bot?: { name: string; faceSeed: string } | null;
}

export function buildSpawnRequestSignature(choices: SpawnChoices): string {
    const { machineId, agent, place, worktree, modelKey, permissionMode, effort, bot } = choices;
    return JSON.stringify([
        machineId ?? '',
        agent,
        place,
        worktree ?? '',
        modelKey ?? '',
        permissionMode ?? '',
        effort ?? '',
        bot ? [bot.name, bot.faceSeed] : '',
    ]);
}

export function resolveSpawnRequestId(signature: string): string {
    if (current?.signature === signature) return current.clientRequestId;
    const previous = current;
    current = { signature, clientRequestId: random.uuid() };
    const { clientRequestId } = current;
    previous?.started?.abandon();
    return clientRequestId;
}

export function getSpawnedSessionId(clientRequestId: string): string | undefined {
    return current?.clientRequestId === clientRequestId ? current.started?.sessionId : undefined;
}

/**
 * `abandon` stops the session, `release` keeps it. If the choices have changed meanwhile, the session is abandoned at
 * once.
 */
export function rememberSpawnedSession(
    clientRequestId: string,
    sessionId: string,
    abandon: () => void,
    release: () => void,
): void {
    if (current?.clientRequestId === clientRequestId) current.started = { sessionId, abandon, release };
    else abandon();
}

/** Forgets the start. Its session is neither abandoned nor released. */
export function completeSpawnRequest(clientRequestId?: string): void {
    if (clientRequestId === undefined || current?.clientRequestId === clientRequestId) current = null;
}

/** Called when somebody opens the session or writes to it. From then on no other start stops it. */
export function releaseSpawnedSession(sessionId: string): void {
    const started = current?.started;
    if (started?.sessionId !== sessionId) return;
    current = null;
    started.release();
}
