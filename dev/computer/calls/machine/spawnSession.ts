/*
 * Starts a session on request of the phone. The parameters take one of three shapes, and the
 * handler passes them through the switches in `computer.launches`, which can delay, refuse or
 * postpone a start. It then asks for approval if the folder is missing, and only after that does
 * `launch` create the folder and promise the session. Errors thrown on the way are answered as
 * `type: 'error'`.
 */
import { existsSync, mkdirSync } from 'node:fs';
import { isAbsolute } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { z } from 'zod';
import { HARNESS_ORDER } from '@/constants/harnesses';
import type { Metadata } from '@/wire/metadata';
import type { Computer } from '../../computer';
import { machineCall } from '../call';

const text = z.string().min(1);
const absolutePath = z.string().refine(isAbsolute);

const commandLineStart = z.object({
    type: z.literal('spawn-in-directory'),
    agent: z.enum(HARNESS_ORDER).exclude(['kez']),
    directory: absolutePath,
    approvedNewDirectoryCreation: z.boolean(),
    permissionMode: text.optional(),
    modelMode: text.optional(),
    effortLevel: text.optional(),
    resumeClaudeSessionId: text.optional(),
    resumeCodexThreadId: text.optional(),
    parentSessionId: text.optional(),
    forkedFromMessageId: text.optional(),
    isSideChat: z.boolean().optional(),
});

const kezModes = {
    permissionMode: text.optional(),
    providerId: text.optional(),
    modelId: text.optional(),
    effort: text.optional(),
};

const kezFolderStart = z.object({
    type: z.literal('spawn-in-directory'),
    agent: z.literal('kez'),
    directory: absolutePath,
    approvedNewDirectoryCreation: z.boolean(),
    clientRequestId: text,
    ...kezModes,
});

const kezTargetStart = z.object({
    type: z.literal('jorvi-agent-spawn'),
    clientRequestId: text,
    target: z.discriminatedUnion('kind', [
        z.object({ kind: z.literal('newWorkspace'), projectId: text }),
        z.object({ kind: z.literal('project'), id: text }),
        z.object({ kind: z.literal('workspace'), id: text }),
        z.object({ kind: z.literal('bot'), name: text }),
    ]),
    agentConfiguration: z.object({ type: z.literal('jorvi-agent'), ...kezModes }),
});

/**
 * A plain union, because the first two shapes share the same `type` and differ by `agent`. A Kez
 * start without `clientRequestId` matches none of them and is rejected.
 */
const params = z.union([commandLineStart, kezFolderStart, kezTargetStart]);
type Start = z.infer<typeof params>;

export const spawnSession = machineCall('spawn-jorvi-session', params, async ({ computer, machine }, start) => {
    const requestId = 'clientRequestId' in start ? start.clientRequestId : undefined;
    try {
        // Only the Kez shapes carry a request id, so its presence tells which kind of daemon the
        // start is meant for. Both mismatches are refused: Kez on another machine, and another
        // agent on a Kez machine.
        if ((machine.kind === 'kez') !== (requestId !== undefined)) {
            throw new Error('This daemon does not run this agent');
        }
        // `spawn` is read after this wait, so a switch changed while starts are held still applies
        // to them.
        await computer.launches.held;
        const { spawn } = computer.launches;
        if (spawn.kind === 'error') throw new Error(spawn.message);
        if (spawn.kind === 'slow') await setTimeout(spawn.seconds * 1000);
        // Counts down once per request. With `times: 2`, two requests are told to come back, and
        // the third finds 0 and goes on to start. Starts without a request id skip this.
        if (spawn.kind === 'pending' && requestId && spawn.times > 0) {
            computer.launches.spawn = { kind: 'pending', times: spawn.times - 1 };
            return { type: 'pending', retryAfterMs: 1000 };
        }
        // Nothing has been created yet, so the phone can send the start again with the approval
        // set. A start by `target` never asks.
        if ('directory' in start && !start.approvedNewDirectoryCreation) {
            const folder = computer.scratch.inside(start.directory);
            // The `folder` switch forces the question even where the folder exists.
            if (spawn.kind === 'folder' || !existsSync(folder)) {
                return { type: 'requestToApproveDirectoryCreation', directory: start.directory };
            }
        }
        // The folder and the session are made only inside this callback. `requestId` is undefined
        // for the command-line agents.
        const sessionId = await computer.launches.once(requestId, () => launch(computer, start));
        return { type: 'success', sessionId };
    } catch (error) {
        return { type: 'error', errorMessage: (error as Error).message };
    }
});

async function launch(computer: Computer, start: Start): Promise<string> {
    const folder = computer.scratch.asWritten(
        'target' in start ? await computer.places.folderOf(start.target) : start.directory,
    );
    // With `recursive`, missing parents are made as well and an existing folder is no error.
    mkdirSync(folder, { recursive: true });
    if (start.type === 'jorvi-agent-spawn') {
        const bot = start.target.kind === 'bot' ? newBot(start.target.name, computer.pace.id()) : {};
        const metadata = { ...kezMode(start.agentConfiguration), ...bot };
        return computer.promiseSession({ harness: 'kez', path: folder, metadata });
    }
    if (start.agent === 'kez') {
        return computer.promiseSession({ harness: 'kez', path: folder, metadata: kezMode(start) });
    }
    const { agent, permissionMode, modelMode, effortLevel, parentSessionId, forkedFromMessageId, isSideChat } = start;
    const given = { permissionMode, modelMode, effortLevel, parentSessionId, forkedFromMessageId, isSideChat };
    // Leaves out options that were not given, since a key holding undefined would still overwrite
    // a value when spread. A given `isSideChat: false` stays.
    const metadata = Object.fromEntries(Object.entries(given).filter(([, value]) => value !== undefined));
    const conversationId = start.resumeClaudeSessionId ?? start.resumeCodexThreadId;
    return computer.promiseSession({ harness: agent, path: folder, metadata, conversationId });
}

function kezMode(given: z.infer<z.ZodObject<typeof kezModes>>): Partial<Metadata> {
    // The defaults stand in for missing fields only, so `lastMode` is always complete.
    const { providerId = 'acme', modelId = 'm-large', effort = 'medium', permissionMode = 'auto' } = given;
    return { lastMode: { providerId, modelId, effort, serviceTier: null, permissionMode } };
}

function newBot(name: string, id: string): Partial<Metadata> {
    // Each run of other characters becomes a single dash, and the result is cut to 64 characters:
    // "My Bot 2!" gives "my-bot-2-".
    const username = name
        .toLowerCase()
        .replaceAll(/[^a-z0-9]+/g, '-')
        .slice(0, 64);
    return { bot: { id, name, username, workspaceId: `workspace-${id}`, orderKey: id.slice(0, 8) } };
}
