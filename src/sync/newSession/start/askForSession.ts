import { delay } from '@/utils/async/time';
import { machineSpawnNewSession, type SpawnSessionOptions, type SpawnSessionResult } from '../../ops/spawnSession';
import { storage } from '../../storage/storage';
import { buildKezSpawnConfiguration, resolveKezPendingRetryDelayMs } from './kezSpawn';
import { findUnnamedSession, lookForHalfAMinute } from './lostAnswer';
import type { StartPlan } from './startPlan';

/** How long the request is sent again while the computer is still making the session. */
const PATIENCE_MS = 120_000;

/** What any harness but Kez is asked for. The rest is left to the agent. */
export function askedModes({ harness, modes }: StartPlan) {
    const { permissionMode, modelMode, effortLevel } = modes;
    return {
        // Codex takes "default" for a mode of its own, the others for none.
        permissionMode: harness === 'codex' || permissionMode !== 'default' ? permissionMode : undefined,
        modelMode: modelMode === 'default' ? undefined : modelMode,
        effortLevel: effortLevel ?? undefined,
    };
}

/** Fails with words for the user when the computer does not offer what was chosen. */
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

/** Of a request that was made before. The session should be there by now. */
const SECOND_ANSWER_MS = 10_000;

/**
 * The computer's last word. Where the line went before it came, the session may be there all the same: Kez knows it by
 * the request's id, and the other harnesses' sessions are looked through for it.
 */
export async function askForSession(
    plan: StartPlan,
    request: { clientRequestId: string; directory: string; approvedNewDirectoryCreation: boolean },
    isAwaited: () => boolean,
    isCanceled: () => boolean,
): Promise<SpawnSessionResult> {
    const options = spawnOptions(plan, request);
    const askedAt = Date.now();
    const knownIds = new Set(Object.keys(storage.getState().sessions));
    const answer = await askUntilMade(plan, options, isAwaited);
    if (answer.type !== 'error' || !answer.isUnanswered) return answer;

    const { directory } = request;
    const look = async (): Promise<SpawnSessionResult | undefined> => {
        if (plan.harness === 'kez') {
            const second = await askUntilMade(plan, options, isAwaited, SECOND_ANSWER_MS);
            const hasNoWord = second.type === 'error' && (second.isUncertain || second.isUnsent);
            return hasNoWord ? undefined : second;
        }
        const sessionId = await findUnnamedSession({ plan, directory, askedAt, knownIds });
        return sessionId === undefined ? undefined : { type: 'success', sessionId };
    };
    // A canceled start stops its session. That must not be one which only looks like it.
    const isSought = () => isAwaited() && (plan.harness === 'kez' || !isCanceled());
    return (await lookForHalfAMinute(askedAt, look, isSought)) ?? answer;
}

/** After "pending" the same request is sent again, as long as somebody waits for it. */
async function askUntilMade(
    plan: StartPlan,
    options: SpawnSessionOptions,
    isAwaited: () => boolean,
    answerMs?: number,
): Promise<SpawnSessionResult> {
    for (const end = Date.now() + PATIENCE_MS; ; ) {
        const answer = await machineSpawnNewSession(options, answerMs);
        if (answer.type !== 'pending' || Date.now() >= end) return answer;
        await delay(resolveKezPendingRetryDelayMs(answer.retryAfterMs, plan.kez?.pendingRetryAfterMs));
        if (!isAwaited()) return answer;
    }
}
