import { delay } from '@/utils/async/time';
import { machineSpawnNewSession, type SpawnSessionOptions, type SpawnSessionResult } from '../../ops/spawnSession';
import { buildKezSpawnConfiguration, resolveKezPendingRetryDelayMs } from './kezSpawn';
import type { StartPlan } from './startPlan';

/** How long the request is sent again while the computer is still making the session. */
const PATIENCE_MS = 120_000;

/** Fails with words for the user when the computer does not offer what was chosen. */
function spawnOptions(
    { harness, machine, modes, target }: StartPlan,
    request: { clientRequestId: string; directory: string; approvedNewDirectoryCreation: boolean },
): SpawnSessionOptions {
    const { permissionMode, modelMode, effortLevel } = modes;
    if (harness === 'kez') {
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
        // Codex takes "default" for a mode of its own, the others for none.
        permissionMode: harness === 'codex' || permissionMode !== 'default' ? permissionMode : undefined,
        modelMode: modelMode === 'default' ? undefined : modelMode,
        effortLevel: effortLevel ?? undefined,
    };
}

/** The computer's last word. After "pending" the same request is sent again, as long as somebody waits for it. */
export async function askForSession(
    plan: StartPlan,
    request: { clientRequestId: string; directory: string; approvedNewDirectoryCreation: boolean },
    isAwaited: () => boolean,
): Promise<SpawnSessionResult> {
    const options = spawnOptions(plan, request);
    for (const end = Date.now() + PATIENCE_MS; ; ) {
        const answer = await machineSpawnNewSession(options);
        if (answer.type !== 'pending' || Date.now() >= end) return answer;
        await delay(resolveKezPendingRetryDelayMs(answer.retryAfterMs, plan.kez?.pendingRetryAfterMs));
        if (!isAwaited()) return answer;
    }
}
