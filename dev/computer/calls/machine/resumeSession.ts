import { z } from 'zod';
import { isHarness } from '@/constants/harnesses';
import { decodeBase64 } from '@/encryption/base64';
import { type Metadata, MetadataSchema } from '@/wire/metadata';
import type { Computer } from '../../computer';
import type { Session } from '../../session';
import { machineCall } from '../call';

/** What the phone knows of the session. With this, a daemon that has forgotten the session can still resume it. */
const fallback = z.object({
    metadata: MetadataSchema,
    metadataVersion: z.number(),
    agentStateVersion: z.number(),
    seq: z.number(),
    encryptionKey: z.string(),
    encryptionVariant: z.literal('dataKey'),
});

const params = z.object({
    sessionId: z.string(),
    model: z.string().nullish(),
    permissionMode: z.string().optional(),
    fallback: fallback.optional(),
    fallbackReason: z.enum([
        'ok',
        'client-has-no-session-row',
        'client-session-machine-mismatch',
        'client-has-no-data-key',
    ]),
});
type Params = z.infer<typeof params>;

export const resumeSession = machineCall('resume-jorvi-session', params, async ({ computer }, given) => {
    const { resume } = computer.launches;
    try {
        if (resume === 'error') throw new Error('The agent could not find its conversation any more');
        const session = computer.sessions.get(given.sessionId) ?? (await adopt(computer, given));
        if (given.permissionMode) session.mode = given.permissionMode;
        if (resume === 'new') return { type: 'success', sessionId: await continueElsewhere(computer, session) };
        // Like a real daemon, this does not check whether an agent is running: two calls give two agents in one
        // conversation. Whatever ends the session before its process has begun also ends this start.
        session.isOver = false;
        computer.afterAnswer(async () => {
            if (!session.isOver) await session.revive();
        });
        return { type: 'success', sessionId: session.id };
    } catch (error) {
        return { type: 'error', errorMessage: (error as Error).message };
    }
});

async function adopt(computer: Computer, { sessionId, fallback: known, fallbackReason }: Params): Promise<Session> {
    if (!known) throw new Error(`This computer does not know the session (${fallbackReason})`);
    const seal = computer.keys.sealOfDataKey(decodeBase64(known.encryptionKey));
    const session = await computer.adoptSession(sessionId, seal, known.metadata, harnessOf(known.metadata));
    if (!session) throw new Error('The session cannot be read with the given key');
    return session;
}

function harnessOf({ flavor, client }: Metadata) {
    if (client?.id === 'kez') return 'kez';
    return isHarness(flavor) ? flavor : 'claude';
}

/** Continues in a new session with the same transcript, because some agents cannot continue under the old id. */
async function continueElsewhere(computer: Computer, session: Session): Promise<string> {
    const { summary, permissionMode, modelMode, effortLevel } = await session.record.metadata();
    const transcript = await session.record.readTranscript();
    return computer.promiseSession({
        harness: session.harness,
        path: session.path,
        metadata: { summary, permissionMode, modelMode, effortLevel },
        transcript: transcript.map(({ record }) => record),
    });
}
