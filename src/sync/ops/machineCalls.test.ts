/*
 * Checks the calls that go to a user's computer, and the renaming of one, by what is sent and how
 * answers are turned into results. The computer is replaced by a spy on the socket's machineRPC: a
 * test sets the answer, makes the call and reads the recorded request through a helper. Renaming
 * goes through a played relay that holds versioned metadata instead. The account is set up anew
 * before each test and the two shared mocks are reset after it, so queued answers and call counts
 * do not carry over.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { encodeBase64 } from '@/encryption/base64';
import type { Encryption } from '@/encryption/encryption';
import type { MachineMetadata } from '@/wire/metadata';
import { apiSocket } from '../relay/socket/apiSocket';
import { sampleMachine, sampleMetadata, sampleSession } from '../storage/testing/sampleRecords';
import { claudeListRewindPoints, forkAndSpawn, spawnSideChat } from './conversations';
import { machineBash, machineStopDaemon, machineStopSession, machineUpdateMetadata } from './machineCalls';
import { machineResumeSession, machineSpawnNewSession, type SpawnSessionOptions } from './spawnSession';
import { holdSessions, PlayedMetadata, playAccount } from './testing/playedRelay';

const rpc = vi.spyOn(apiSocket, 'machineRPC');
const ensureSessionReady = vi.fn(async () => {});
let encryption: Encryption;

/** What the computer receives: fields without a value do not travel. */
const sent = (call = 0) => {
    // Going through JSON drops undefined fields but keeps null ones, so an exact comparison shows
    // which fields really travel. If there was no such call, the parsing throws and the test fails
    // there.
    const [machineId, method, parameters] = rpc.mock.calls[call] ?? [];
    return [machineId, method, JSON.parse(JSON.stringify(parameters))];
};

beforeEach(async () => {
    encryption = await playAccount({ ensureSessionReady });
});
afterEach(() => {
    rpc.mockReset();
    ensureSessionReady.mockReset();
});

describe('starting a session', () => {
    const kez = { machineId: 'm1', agent: 'kez', clientRequestId: 'r1', providerId: 'acme', modelId: 'large' };
    // Each case holds a name, the options and the exact request. Claude gets effortLevel, while
    // its effort "x" and the request ID are left out and the missing approval becomes false. Kez
    // gets the same "high" under the name effort, and its empty permission mode is not sent. For
    // the bot the empty effort wins over effortLevel "high", so no effort travels at all.
    const cases: [string, SpawnSessionOptions, object][] = [
        [
            'an agent in a folder',
            {
                machineId: 'm1',
                agent: 'claude',
                directory: '/a',
                effortLevel: 'high',
                effort: 'x',
                clientRequestId: 'r',
            },
            {
                type: 'spawn-in-directory',
                agent: 'claude',
                directory: '/a',
                approvedNewDirectoryCreation: false,
                effortLevel: 'high',
            },
        ],
        [
            'Kez in a folder',
            { ...kez, directory: '/a', approvedNewDirectoryCreation: true, permissionMode: '', effortLevel: 'high' },
            {
                type: 'spawn-in-directory',
                agent: 'kez',
                directory: '/a',
                approvedNewDirectoryCreation: true,
                clientRequestId: 'r1',
                providerId: 'acme',
                modelId: 'large',
                effort: 'high',
            },
        ],
        [
            'a Kez bot without an effort',
            { ...kez, jorviAgentTarget: { kind: 'bot', name: 'Bo' }, effort: '', effortLevel: 'high' },
            {
                type: 'jorvi-agent-spawn',
                clientRequestId: 'r1',
                target: { kind: 'bot', name: 'Bo' },
                agentConfiguration: { type: 'jorvi-agent', providerId: 'acme', modelId: 'large' },
            },
        ],
    ];
    it.each(cases)('%s', async (_case, options, request) => {
        rpc.mockResolvedValue({ type: 'success', sessionId: 'new' });
        expect(await machineSpawnNewSession(options)).toEqual({ type: 'success', sessionId: 'new' });
        expect(sent()).toEqual(['m1', 'spawn-jorvi-session', request]);
    });

    // The third value marks failures after which the session may have started all the same: an
    // unreadable answer or a rejected call. A reported error is certain, so its flag stays
    // undefined. An empty errorMessage and a message of 5 are both passed over for the general
    // text, and an answer with a sessionId but no type counts as unreadable.
    it.each([
        [
            { type: 'pending', retryAfterMs: 5 },
            { type: 'pending', retryAfterMs: 5 },
        ],
        [{ type: 'error', message: 'Full' }, 'Full'],
        [{ type: 'error', errorMessage: '', message: 5 }, 'Failed to spawn session'],
        ['done', 'The machine answered with something Ombrix could not read.', true],
        [{ sessionId: 'x' }, 'The machine answered with something Ombrix could not read.', true],
        [null, 'The machine answered with something Ombrix could not read.', true],
        [new Error('Away'), 'Away', true],
    ])('the answer %j', async (answer, expected, isUncertain?: boolean) => {
        if (answer instanceof Error) rpc.mockRejectedValue(answer);
        else rpc.mockResolvedValue(answer);
        const result = await machineSpawnNewSession({ machineId: 'm1', agent: 'claude' });
        const failure = { type: 'error', errorMessage: expected, isUncertain };
        expect(result).toEqual(typeof expected === 'string' ? failure : expected);
    });

    // These combinations fail before anything is sent, which is why the spy must not have been
    // called.
    it.each([
        [{ machineId: 'm1', agent: 'kez' }, 'Kez session creation requires a client request ID'],
        [
            { machineId: 'm1', agent: 'claude', jorviAgentTarget: { kind: 'project', id: 'p' } },
            'Ombrix Agent catalog targets require the Ombrix Agent harness',
        ],
    ] as [SpawnSessionOptions, string][])('%j is refused here', async (options, errorMessage) => {
        expect(await machineSpawnNewSession(options)).toEqual({ type: 'error', errorMessage });
        expect(rpc).not.toHaveBeenCalled();
    });
});

describe('resuming a session', () => {
    // The key is registered for s9 only, so a session with another ID has none to hand over.
    const dataKey = new Uint8Array(32).fill(3);
    const metadata = sampleMetadata();
    // Only the first case meets every condition and sends the key along with the metadata and
    // versions. A session whose metadata is null is reported as having no row, even though the
    // store holds it. The last case has a key, but its metadata names m2 while the request goes to
    // m1, so the key is withheld.
    it.each([
        {
            session: sampleSession({ id: 's9' }),
            fallbackReason: 'ok',
            fallback: {
                metadata,
                metadataVersion: 1,
                agentStateVersion: 1,
                seq: 1,
                encryptionKey: encodeBase64(dataKey),
                encryptionVariant: 'dataKey',
            },
        },
        { session: sampleSession(), fallbackReason: 'client-has-no-data-key' },
        { session: sampleSession({ metadata: null }), fallbackReason: 'client-has-no-session-row' },
        {
            session: sampleSession({ id: 's9', metadata: sampleMetadata({ machineId: 'm2' }) }),
            fallbackReason: 'client-session-machine-mismatch',
        },
    ])('the computer gets the key: $fallbackReason', async ({ session, ...expected }) => {
        await encryption.initializeSessions([['s9', dataKey]]);
        holdSessions(session);
        rpc.mockResolvedValue({ type: 'success', sessionId: 'x' });
        expect(
            await machineResumeSession({ machineId: 'm1', sessionId: session.id, model: null, permissionMode: 'plan' }),
        ).toEqual({ type: 'success', sessionId: 'x' });
        // A model of null has to arrive as null, unlike an undefined one, which would vanish from
        // the request.
        const parameters = { sessionId: session.id, model: null, permissionMode: 'plan', ...expected };
        expect(sent()).toEqual(['m1', 'resume-jorvi-session', parameters]);
    });

    // An error counts with or without a type, and its text may come from either error or message.
    // When neither is there, a general text takes their place.
    it.each([
        [{ error: 'Gone' }, 'Gone'],
        [{ type: 'error', message: 'Full' }, 'Full'],
        [{ type: 'error' }, 'Failed to resume session'],
        [null, expect.stringContaining('could not be read')],
    ])('the answer %j is an error', async (answer, errorMessage) => {
        rpc.mockResolvedValue(answer);
        expect(await machineResumeSession({ machineId: 'm1', sessionId: 's1' })).toMatchObject({
            type: 'error',
            errorMessage,
        });
    });
});

describe('going on from a conversation', () => {
    const place = { sessionId: 's1', machineId: 'm1', directory: '/a' };
    const claude = { ...place, kind: 'claude' as const, claudeSessionId: 'c1' };
    const codex = { ...place, kind: 'codex' as const, codexThreadId: 't1' };
    // The cut decides the method: without one the whole conversation is forked, with one it is
    // duplicated up to that point. Codex cuts by item ID, so a cutAfterUuid given to it has no
    // effect and the thread is forked whole. The forkedFromMessageId is not part of the copy
    // request.
    it.each([
        [() => forkAndSpawn(claude), 'claude-fork-session', { claudeSessionId: 'c1' }],
        [
            () => forkAndSpawn(claude, { cutAfterUuid: 'u', forkedFromMessageId: 'm' }),
            'claude-duplicate-session',
            { claudeSessionId: 'c1', cutAfterUuid: 'u' },
        ],
        [() => forkAndSpawn(codex, { cutAfterUuid: 'u' }), 'codex-fork-thread', { codexThreadId: 't1' }],
        [
            () => forkAndSpawn(codex, { cutAfterItemId: 'i' }),
            'codex-duplicate-thread',
            { codexThreadId: 't1', cutAfterItemId: 'i' },
        ],
    ])('%#: copies it, then starts on the copy', async (fork, method, parameters) => {
        // Getting the session ready is tried once, and its failure must not stop the fork.
        ensureSessionReady.mockRejectedValue(new Error('offline'));
        holdSessions(sampleSession({ permissionMode: 'plan', effortLevel: 'low' }));
        rpc.mockResolvedValueOnce({ type: 'success', newClaudeSessionId: 'c2' });
        // The reset throws away the Claude answer queued above, so that a Codex copy gets its own
        // kind of answer first. The answer to the start is queued after this for both kinds,
        // because queued answers are used up in order.
        if (method.startsWith('codex'))
            rpc.mockReset().mockResolvedValueOnce({ type: 'success', newCodexThreadId: 't2' });
        rpc.mockResolvedValueOnce({ type: 'success', sessionId: 'new' });
        expect(await fork()).toEqual({ type: 'success', sessionId: 'new' });
        expect(sent()).toEqual(['m1', method, { directory: '/a', ...parameters }]);
        // The new session resumes the ID that the copy returned, c2 or t2, and takes over the
        // permission mode and effort of the session it came from.
        expect(sent(1)[2]).toMatchObject({
            parentSessionId: 's1',
            directory: '/a',
            permissionMode: 'plan',
            effortLevel: 'low',
            ...(method.startsWith('codex')
                ? { agent: 'codex', resumeCodexThreadId: 't2' }
                : { agent: 'claude', resumeClaudeSessionId: 'c2' }),
        });
        expect(ensureSessionReady).toHaveBeenCalledTimes(1);
    });

    it('stops at the first failure', async () => {
        rpc.mockResolvedValue({ type: 'error', errorMessage: 'No such conversation' });
        expect(await spawnSideChat(claude)).toEqual({ type: 'error', errorMessage: 'No such conversation' });
        // One call means that the copy was asked for and no start followed. The count runs on
        // through this test, so the 2 further down again stands for a single new call.
        expect(rpc).toHaveBeenCalledTimes(1);
        rpc.mockResolvedValue({ type: 'success', odd: true });
        expect(await forkAndSpawn(claude)).toEqual({
            type: 'error',
            errorMessage: 'The answer of the computer could not be read',
        });
        expect(rpc).toHaveBeenCalledTimes(2);
        // A rejection that is a plain string has no message to show, so the general text is
        // expected.
        rpc.mockRejectedValue('odd');
        expect(await claudeListRewindPoints({ machineId: 'm1', directory: '/a', claudeSessionId: 'c1' })).toEqual({
            type: 'error',
            errorMessage: 'Failed to list rewind points',
        });
    });
});

// An empty answer is read differently by each call: stopping a session takes null as success,
// while stopping the daemon rejects because it expects something readable. When the call itself
// fails, stopping a session and running a command still resolve, the command with the reason in
// stderr and an exit code of -1.
it('stopping and shell commands', async () => {
    rpc.mockResolvedValue(null);
    expect(await machineStopSession('m1', 's1')).toEqual({ success: true, message: undefined });
    await expect(machineStopDaemon('m1')).rejects.toThrow('could not be read');
    rpc.mockRejectedValue(new Error('Away'));
    expect(await machineStopSession('m1', 's1')).toEqual({ success: false, message: 'Away' });
    expect(await machineBash('m1', 'ls', '/')).toEqual({ success: false, stdout: '', stderr: 'Away', exitCode: -1 });
});

describe('renaming a computer', () => {
    const metadata = sampleMachine().metadata!;

    it.each(['Desk', undefined])('to %s lays only the name over what was written meanwhile', async (displayName) => {
        // The caller still believes in version 4, but the relay has been changed since. The one
        // write that gets through must keep the host "moved", although the caller passed the old
        // host, and must not bring back the name "Old" when the new name is undefined. The change
        // makes version 5 and the write version 6.
        const relay = new PlayedMetadata<MachineMetadata>(encryption, { ...metadata, displayName: 'Old' }, 4);
        relay.change({ host: 'moved' });
        const result = await machineUpdateMetadata('m1', { ...metadata, displayName }, 4);
        expect(relay.writes).toEqual([{ ...metadata, host: 'moved', ...(displayName && { displayName }) }]);
        expect(result.version).toBe(6);
    });

    it('gives up on a relay that cannot be reached', async () => {
        vi.useFakeTimers();
        new PlayedMetadata<MachineMetadata>(encryption, metadata, 4);
        // Puts the real method back, so that the update runs into a socket that cannot connect.
        vi.spyOn(apiSocket, 'emitWithAck').mockRestore();
        apiSocket.initialize({ endpoint: 'http://127.0.0.1:1', token: 'token' }, encryption);
        const told = vi.fn();
        // The promise is not awaited here, because it settles only when the fake clock is moved on
        // below. The handler is attached at once, so the rejection is caught whenever it comes.
        machineUpdateMetadata('m1', metadata, 4).catch(({ message }) => told(message));
        await vi.advanceTimersByTimeAsync(30_000);
        expect(told).toHaveBeenCalledWith(expect.stringMatching(/^Can't connect/));
        apiSocket.disconnect();
        vi.useRealTimers();
    });

    it('says why it failed', async () => {
        await expect(machineUpdateMetadata('m9', metadata, 1)).rejects.toThrow('Machine encryption not found for m9');
        const relay = new PlayedMetadata<MachineMetadata>(encryption, metadata, 4);
        // The relay changes before each write, so the version sent is out of date every time. With
        // a limit of 2 the update gives up after its second retry instead of going on for ever.
        relay.beforeWrite = () => relay.change({});
        await expect(machineUpdateMetadata('m1', metadata, 4, 2)).rejects.toThrow(
            'Failed to update after 2 retries due to version conflicts',
        );
        // An answer of "error" is a refusal and not a version conflict, so its own message is what
        // the caller gets.
        vi.mocked(apiSocket.emitWithAck).mockResolvedValue({ result: 'error', message: 'Read only' });
        await expect(machineUpdateMetadata('m1', metadata, 4)).rejects.toThrow('Read only');
    });
});
