import { delay } from '@/utils/async/time';
import { machineSpawnNewSession, type SpawnSessionOptions, type SpawnSessionResult } from '../../ops/spawnSession';
import { storage } from '../../storage/storage';
import { buildKezSpawnConfiguration, resolveKezPendingRetryDelayMs } from './kezSpawn';
import { findUnnamedSession, lookForAWhile } from './lostAnswer';
import type { StartPlan } from './startPlan';

/** How long the request is sent again while the computer is still making the session. */
const PATIENCE_MS = 120_000;

/** The modes that a harness other than Kez is asked for. What is undefined is left to the agent. */
export function askedModes({ harness, modes }: StartPlan) {
    const { permissionMode, modelMode, effortLevel } = modes;
    return {
        // For Codex "default" is a mode of its own. For the others it means that no mode was chosen.
        permissionMode: harness === 'codex' || permissionMode !== 'default' ? permissionMode : undefined,
        modelMode: modelMode === 'default' ? undefined : modelMode,
        effortLevel: effortLevel ?? undefined,
    };
}

/** Throws an error with a text for the user if the computer does not offer what was chosen. */
function spawnOptions(
    plan: StartPlan,
    request: { clientRequestId: string; directory: string; approvedNewDirectoryCreation: boolean },
): SpawnSessionOptions {
    const { harness, machine, modes, target } = plan;
    if (harness === 'kez') {
        const { permissionMode, modelMode, effortLevel } = modes;
        return {
            machineId: machine.id,
            ...buildKezSpawnConfiguration(machine.metadata, {
                ...request,
                modelKey: modelMode,
                permissionMode,
                effort: effortLevel,
            }),
            ...(target && { jorviAgentTarget: target }),
        };
    }
    return {
        machineId: machine.id,
        directory: request.directory,
        approvedNewDirectoryCreation: request.approvedNewDirectoryCreation,
        agent: harness,
        ...askedModes(plan),
    };
}

/** How long to wait for the answer to a repeated request, whose session should exist by now. */
const SECOND_ANSWER_MS = 10_000;

/**
 * Asks the computer for the session and returns its final answer. If no answer came, the session may exist all the
 * same: Kez finds it by the request's id, and for other harnesses it is looked for in the list of sessions.
 */
export async function askForSession(
    plan: StartPlan,
    request: { clientRequestId: string; directory: string; approvedNewDirectoryCreation: boolean },
    isCanceled: () => boolean,
): Promise<SpawnSessionResult> {
    const options = spawnOptions(plan, request);
    const askedAt = Date.now();
    const knownIds = new Set(Object.keys(storage.getState().sessions));
    const answer = await askUntilMade(plan, options);
    if (answer.type !== 'error' || !answer.isUnanswered) return answer;

    const { directory } = request;
    const look = async (): Promise<SpawnSessionResult | undefined> => {
        if (plan.harness === 'kez') {
            const second = await askUntilMade(plan, options, SECOND_ANSWER_MS);
            const hasNoWord = second.type === 'error' && (second.isUncertain || second.isUnsent);
            return hasNoWord ? undefined : second;
        }
        const sessionId = await findUnnamedSession({ plan, directory, askedAt, knownIds });
        return sessionId === undefined ? undefined : { type: 'success', sessionId };
    };
    // A canceled start stops the session that it finds. Without a request id that might be somebody else's session.
    const isSought = () => plan.harness === 'kez' || !isCanceled();
    return (await lookForAWhile(askedAt, look, isSought)) ?? answer;
}

/** After "pending" the same request is sent again, also for a canceled start, which has to learn what it must stop. */
async function askUntilMade(
    plan: StartPlan,
    options: SpawnSessionOptions,
    answerMs?: number,
): Promise<SpawnSessionResult> {
    let isBegun = false;
    for (const end = Date.now() + PATIENCE_MS; ; ) {
        const answer = await machineSpawnNewSession(options, answerMs);
        // The computer is making the session, even if there was no connection to ask for it again.
        if (isBegun && answer.type === 'error' && answer.isUnsent) {
            return { type: 'error', errorMessage: answer.errorMessage, isUncertain: true, isUnanswered: true };
        }
        if (answer.type !== 'pending' || Date.now() >= end) return answer;
        isBegun = true;
        await delay(resolveKezPendingRetryDelayMs(answer.retryAfterMs, plan.kez?.pendingRetryAfterMs));
    }
}
