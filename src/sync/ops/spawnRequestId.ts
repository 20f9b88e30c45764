import { random } from '@/platform/cryptography/random';

/**
 * One start of a session at a time: the same choices keep the same request id, so that trying again cannot make a
 * second session. Other choices stop the session that nobody has used yet. While an attempt still runs, the same choices
 * take its place as well: whoever has gone back from the form and presses again wants the message sent once.
 */
interface SpawnRequest {
    signature: string;
    clientRequestId: string;
    /** Ends the attempt that runs. */
    cancel?: () => void;
    /** An earlier attempt got no answer. The computer may have made a session then, and gives that one now. */
    mayHaveSession?: boolean;
    /** The session started for it, once it is known. */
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

/** Whether the request may give a session that an earlier attempt has had made. */
export const mayGiveEarlierSession = (clientRequestId: string): boolean =>
    current?.clientRequestId === clientRequestId && (current.mayHaveSession === true || current.started !== undefined);

/** Somebody else uses the request's session: from now on the same choices are another request. Gives its id. */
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

/** `abandon` stops the session, `release` keeps it. A session that comes for choices of the past is abandoned at once. */
export function rememberSpawnedSession(
    clientRequestId: string,
    sessionId: string,
    abandon: () => void,
    release: () => void,
): void {
    if (current?.clientRequestId === clientRequestId) current.started = { sessionId, abandon, release };
    else abandon();
}

/** Forgets the start without a word to its session. */
export function completeSpawnRequest(clientRequestId?: string): void {
    if (clientRequestId === undefined || current?.clientRequestId === clientRequestId) current = null;
}

/** Somebody looks at the session or writes to it: it stays. */
export function releaseSpawnedSession(sessionId: string): void {
    const started = current?.started;
    if (started?.sessionId !== sessionId) return;
    current = null;
    started.release();
}
