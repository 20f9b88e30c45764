/*
 * Carries calls to a computer over the relay's socket: ending a session or the daemon there,
 * running one shell line in a folder, and renaming the computer. The first three go out through
 * `machineRPC`, while the rename is a versioned, encrypted write to the computer's record. A shell
 * line is first shaped for the system that the folder belongs to, judged with the help of the
 * stored metadata. Stopping a session and running a line hand failures back as results; the daemon
 * stop and the rename can throw.
 */
import { t } from '@/text/t';
import { errorMessage } from '@/utils/errors/errorMessage';
import { runsWindows } from '@/utils/paths/windowsPath';
import { textOrEmpty } from '@/utils/values/fields';
import { ownEntry } from '@/utils/values/ownEntry';
import type { MachineMetadata } from '@/wire/metadata';
import { engineAccess } from '../engineAccess';
import { apiSocket } from '../relay/socket/apiSocket';
import type { Reading } from '../relay/socket/socketClient';
import { storage } from '../storage/storage';
import { folded, LINE_PATIENCE_MS, type Outcome, readable } from './callAnswers';
import { type BashResult, NOT_SENT } from './sessionFiles';
import { commandFor } from './shellCommand';
import { writeVersioned } from './versionedWrite';

/** Any answer counts as success, even an unreadable one: it shows that the computer has taken the call. */
export async function machineStopSession(machineId: string, sessionId: string): Promise<Outcome> {
    try {
        const answer = await apiSocket.machineRPC<{ message?: string }>(machineId, 'stop-session', { sessionId });
        return { success: true, message: answer?.message };
    } catch (error) {
        return { success: false, message: errorMessage(error, 'Failed to stop session') };
    }
}

export async function machineStopDaemon(machineId: string): Promise<{ message: string }> {
    return readable(await apiSocket.machineRPC<{ message: string }>(machineId, 'stop-daemon', {}));
}

export function isWindowsFolder(machineId: string, folder: string): boolean {
    // A computer that is not in the store leaves both values undefined, and then `folder` is the
    // only hint at the system.
    const { platform, homeDir } = ownEntry(storage.getState().machines, machineId)?.metadata ?? {};
    return runsWindows(platform, folder, homeDir);
}

/** Quote every path and every other foreign text in the command with `quoteShellPath`. */
export async function machineBash(machineId: string, line: string, cwd: string, reads?: Reading): Promise<BashResult> {
    const command = commandFor(isWindowsFolder(machineId, cwd), line);
    // Without a command for this system nothing goes out, and the caller gets the fixed `NOT_SENT`
    // result.
    if (command === null) return NOT_SENT;
    return folded<BashResult>(
        async () => {
            const answer = await apiSocket.machineRPC<BashResult>(machineId, 'bash', { command, cwd }, { reads });
            // Some computers call a command a success whatever its exit code.
            if (!answer) return null;
            const [stdout, stderr] = [textOrEmpty(answer.stdout), textOrEmpty(answer.stderr)];
            // With `success: true` and `exitCode: 1` this gives false. An exit code of 0, or none
            // at all, leaves `success` as the computer told it.
            return { ...answer, stdout, stderr, success: answer.success && !answer.exitCode };
        },
        (message) => ({ success: false, stdout: '', stderr: message, exitCode: -1 }),
    );
}

/** Renames a computer. With `undefined` the computer is called by its host name. The rest of its metadata stays. */
export async function machineUpdateMetadata(
    machineId: string,
    { displayName }: Pick<MachineMetadata, 'displayName'>,
    expectedVersion: number,
    attempts?: number,
): Promise<{ version: number; metadata: string }> {
    const cipher = engineAccess().encryption.getMachineEncryption(machineId);
    if (!cipher) throw new Error(`Machine encryption not found for ${machineId}`);
    const answer = await writeVersioned<MachineMetadata>({
        event: 'machine-update-metadata',
        target: { machineId },
        cipher,
        version: expectedVersion,
        // Just the new name, since the write may be repeated on top of a newer record, whose other
        // fields have to survive.
        own: () => ({ displayName }),
        attempts,
        patience: { timeoutMs: LINE_PATIENCE_MS, failure: t('modals.serverUnreachable') },
        refused: (refusal) => refusal?.message || 'Failed to update machine metadata',
        unreadable: 'Failed to decrypt the latest machine metadata',
        conflicts: (count) => `Failed to update after ${count} retries due to version conflicts`,
    });
    return { version: answer!.version, metadata: answer!.metadata };
}
