import { random } from '@/platform/cryptography/random';

/**
 * Only one session is started at a time. Trying again with the same choices keeps the request id, so that it cannot
 * make a second session. Other choices get a new id and stop the earlier session, unless somebody has used it. The same
 * choices get a new id, too, while their first attempt still runs, and end that attempt: somebody who has left the form
 * and presses again wants the message sent once.
 */
interface SpawnRequest {
    signature: string;
    clientRequestId: string;
    /** Ends the attempt that runs. */
    cancel?: () => void;
    /**
     * An earlier attempt got no answer. If the computer has made a session for it, the next attempt returns that
     * session.
     */
    mayHaveSession?: boolean;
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
    if (current?.signature === signature && !current.cancel) return current.clientRequestId;
    const previous = current;
    current = { signature, clientRequestId: random.uuid() };
    const { clientRequestId } = current;
    previous?.cancel?.();
    previous?.started?.abandon();
    return clientRequestId;
}

export function beginSpawnAttempt(clientRequestId: string, cancel: () => void): void {
    if (current?.clientRequestId === clientRequestId) current.cancel = cancel;
}

export function endSpawnAttempt(clientRequestId: string, mayHaveSession: boolean): void {
    if (current?.clientRequestId !== clientRequestId) return;
    current.cancel = undefined;
    current.mayHaveSession ||= mayHaveSession;
}

/** Whether this request may return a session that was made for an earlier attempt. */
export const mayGiveEarlierSession = (clientRequestId: string): boolean =>
    current?.clientRequestId === clientRequestId && (current.mayHaveSession === true || current.started !== undefined);

/**
 * Gives the same choices a new request id and returns it. Needed when somebody else already uses the session that
 * belongs to the old id.
 */
export function renewSpawnRequest(clientRequestId: string): string {
    const renewedId = random.uuid();
    if (current?.clientRequestId === clientRequestId) {
        const { signature, cancel } = current;
        current = { signature, cancel, clientRequestId: renewedId };
    }
    return renewedId;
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
