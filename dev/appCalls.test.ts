/*
 * Runs the app's operations on sessions, files and computers against a local relay and a simulated
 * computer with real git. A small engine made here stands behind them: it fetches the session
 * list, decrypts it and puts it into the app's store, where the operations look sessions up. The
 * tests share one connection, one home folder and one repository, so whatever they change there
 * has to be undone or tolerated by the next. Several tests make the relay misbehave on purpose and
 * then read its own records to see what really arrived.
 */
import { existsSync } from 'node:fs';
import { afterAll, afterEach, beforeAll, describe, expect, it, vi } from 'vitest';
import { decodeBase64 } from '@/encryption/base64';
import { Encryption } from '@/encryption/encryption';
import { type EngineAccess, provideEngine } from '@/sync/engineAccess';
import { createWorktree } from '@/sync/newSession/places/worktrees';
import { sessionSetAgentModes } from '@/sync/ops/agentModes';
import { claudeListRewindPoints, forkAndSpawn } from '@/sync/ops/conversations';
import { gitStatusSync } from '@/sync/ops/gitStatusSync';
import { kezComposerSetText } from '@/sync/ops/kezComposer';
import { machineBash, machineStopSession, machineUpdateMetadata } from '@/sync/ops/machineCalls';
import { sessionAbort, sessionKill } from '@/sync/ops/sessionCalls';
import { sessionBash, sessionReadFile, sessionRipgrep } from '@/sync/ops/sessionFiles';
import { sessionArchive, sessionDelete } from '@/sync/ops/sessionRemoval';
import { machineResumeSession, machineSpawnNewSession } from '@/sync/ops/spawnSession';
import type { Session } from '@/sync/records';
import { apiSocket } from '@/sync/relay/socket/apiSocket';
import { isAgentModePushPending } from '@/sync/storage/pushPending';
import { sessionOf } from '@/sync/storage/sessionOf';
import { storage } from '@/sync/storage/storage';
import type { SessionEntry } from './relay/relayTypes';
import { type Local, startLocal } from './startLocal';

// The app's own calls, over a real connection, answered by a computer that runs real git.
let local: Local;
let encryption: Encryption;
let machineId: string;
let home: string;

/** Refreshes the sessions, as far as the calls need that. */
async function refreshSessions(): Promise<void> {
    // The list comes over the app's connection, so this works only while the socket is set up with
    // the account's token.
    const response = await apiSocket.request('/v1/sessions');
    const { sessions } = (await response.json()) as { sessions: SessionEntry[] };
    const records: Record<string, Session> = {};
    for (const entry of sessions) {
        // A session without a data key gives null here, which stands for encryption with the
        // account secret itself.
        const key = entry.dataEncryptionKey && (await encryption.decryptEncryptionKey(entry.dataEncryptionKey));
        // The session's key has to be registered first, because the next step looks up the cipher
        // by the session id.
        await encryption.initializeSessions([[entry.id, key || null]]);
        const metadata = await encryption
            .getSessionEncryption(entry.id)!
            .decryptMetadata(entry.metadataVersion, entry.metadata);
        // The relay's entry lacks these live values, so fixed ones are filled in.
        const presence = 'online' as const;
        const live = { agentState: {}, thinking: false, thinkingAt: 0, presence, avatar: null };
        // The decrypted metadata comes last, so it replaces the sealed text that the entry brings
        // under the same name.
        records[entry.id] = { ...entry, ...live, metadata };
    }
    // The whole map is replaced, so a session that the relay no longer lists also leaves the
    // store.
    storage.setState({ sessions: records });
}

/** The relay lists a session only after the computer has answered the start, and the session's agent comes last. */
async function ensureSessionReady(id: string): Promise<void> {
    // Each attempt fetches the list anew, and a failed check leads to the next attempt until the
    // time is up.
    await vi.waitFor(async () => {
        await refreshSessions();
        expect(sessionOf(id)?.active).toBe(true);
    });
}

async function metadataAtRelay(sessionId: string) {
    // Reads the relay's own record, not the app's store, so it shows what arrived there and not
    // what the app expects. The session's key must have been registered by a refresh.
    const entry = local.testAccount!.account.sessions.get(sessionId)!;
    return encryption.getSessionEncryption(sessionId)!.decryptRaw(entry.metadata) as Promise<Record<string, unknown>>;
}

async function newSession(harness: 'claude' | 'kez' = 'claude'): Promise<string> {
    const { id } = await local.computer.startSession({ harness, path: 'app' });
    // Without this, the app would have neither the session nor its key, and calls with the id
    // would find nothing.
    await refreshSessions();
    return id;
}

beforeAll(async () => {
    local = await startLocal({ testAccount: true, tempo: 0, seed: 1 });
    const { credentials } = local.testAccount!;
    encryption = await Encryption.create(decodeBase64(credentials.secret));
    // The cast is needed because this engine has only the three members that the calls here use.
    provideEngine({ encryption, refreshSessions, ensureSessionReady } as EngineAccess);
    apiSocket.initialize({ endpoint: local.relay.url, token: credentials.token }, encryption);
    // The store's connection status is kept up to date by this listener alone, as the full engine
    // does not run here.
    apiSocket.onStatusChange((status) => storage.getState().setSocketStatus(status));
    machineId = local.computer.machine.id;
    home = local.computer.scratch.home;
    const machine = local.testAccount!.account.machines.get(machineId)!;
    const key = await encryption.decryptEncryptionKey(machine.dataEncryptionKey!);
    // Calls to the computer itself are encrypted with its own key, apart from those of its
    // sessions.
    await encryption.initializeMachines([[machineId, key]]);
});
// A fault that a test did not use up would otherwise hit the next one.
afterEach(() => local.relay.faults.clear());
afterAll(async () => {
    apiSocket.disconnect();
    await local.close();
});

it('shell, files and the state of the working copy', async () => {
    const id = await newSession();
    const cwd = `${home}/app`;
    // A command that ran but ended with a code other than 0 counts as a failure, and still returns
    // its output and its code.
    expect(await sessionBash(id, { command: 'echo "$PWD"; exit 3', cwd, timeout: 5_000 })).toMatchObject({
        success: false,
        stdout: `${cwd}\n`,
        exitCode: 3,
    });
    const { stdout } = await sessionRipgrep(id, ['--files', '--follow']);
    expect(stdout).toContain('src/a.txt');
    expect(await sessionReadFile(id, `${cwd}/src/a.txt`)).toMatchObject({ success: true, hash: expect.any(String) });

    // Waits for a full reading of the git state. The result is stored under the key of the
    // session's path, not under its id.
    await gitStatusSync.getSync(id).invalidateAndAwait();
    const status = storage.getState().pathGitStatus[storage.getState().getSessionPathKey(id)!];
    expect(status).toMatchObject({ branch: 'main', isDirty: true, stashCount: 1, upstreamBranch: 'origin/main' });
    for (const count of ['modifiedCount', 'stagedCount', 'untrackedCount', 'linesAdded', 'linesRemoved'] as const) {
        // The second argument of `expect` names the count that failed, since all five pass through
        // the same line.
        expect(status?.[count], count).toBeGreaterThan(0);
    }
});

it('a new worktree whose files take longer than the call is ready when it is told', { timeout: 30_000 }, async () => {
    const repository = `${home}/app`;
    const set = (command: string) => machineBash(machineId, command, repository);
    // The filter makes git spend at least 4 seconds on writing README.md, so the worktree exists
    // before its files are complete.
    await set('git config filter.slow.smudge "sleep 4 && cat" && echo "README.md filter=slow" > .git/info/attributes');
    // Taken before the spy is set, or the replacement would call itself without end.
    const call = apiSocket.machineRPC.bind(apiSocket);
    // The command for the worktree does reach the computer, but its answer is replaced at once by
    // the error of a call that got no response. Other commands pass unchanged, so the app can
    // still ask how far git has come.
    const line = vi.spyOn(apiSocket, 'machineRPC').mockImplementation(async (id, method, params) => {
        const answer = call(id, method, params);
        if (!(params as { command: string }).command.includes('worktree add')) return answer as never;
        throw new Error('The computer did not respond');
    });
    const { success, worktreePath } = await createWorktree(machineId, repository);
    line.mockRestore();
    // Success may be reported only once the slow file is there, although the call itself seemed to
    // fail.
    expect([success, existsSync(`${worktreePath}/README.md`)]).toEqual([true, true]);
    // Later tests make worktrees in the same repository; without this file the slow filter applies
    // to nothing.
    await set('rm .git/info/attributes');
});

it('a new worktree does not end up in the next commit', async () => {
    const repository = `${home}/app`;
    expect(await createWorktree(machineId, repository)).toMatchObject({ success: true });
    // The dry run lists what would be staged and leaves the index as it is.
    const { stdout } = await machineBash(machineId, 'git add --all --dry-run', repository);
    // Shows that there was something to list, as an empty output would pass the next check too.
    expect(stdout).toContain('add ');
    expect(stdout).not.toContain('.ombrix');
});

describe('writing metadata', () => {
    it.each(['conflict', 'a line that breaks before the answer'])('through %s', async (trouble) => {
        const id = await newSession();
        const at = 'update-metadata';
        // The fault strikes once, so a repeated write gets through. After a lost answer the app
        // cannot know whether its first write was taken.
        local.relay.faults.set({ kind: trouble === 'conflict' ? 'conflict' : 'lostAnswer', at, times: 1 });
        sessionSetAgentModes(id, { permissionMode: 'plan' });
        await vi.waitFor(() => expect(isAgentModePushPending(sessionOf(id), 'permissionMode')).toBe(false), 9_000);
        // The app's pending mark alone would not prove it, so the value is read back from the
        // relay.
        expect(await metadataAtRelay(id)).toMatchObject({ permissionMode: 'plan' });
    });

    it('a shared draft arrives, also when it was typed without a connection', async () => {
        // The computer is shared by the tests, so this one is added only if it is not there yet.
        if (!local.computer.machines.has('kez')) await local.command('machine kez');
        const id = await newSession('kez');
        apiSocket.disconnect();
        kezComposerSetText(id, 'Typed in a tunnel');
        // The phone stays offline for 400 ms after the typing, so an attempt to send in that time
        // finds no connection.
        await new Promise((resolve) => setTimeout(resolve, 400));
        apiSocket.connect();
        await vi.waitFor(
            async () => expect(await metadataAtRelay(id)).toMatchObject({ draft: { text: 'Typed in a tunnel' } }),
            9_000,
        );
    });

    it('a computer is renamed over a conflict', async () => {
        const { machines } = local.testAccount!.account;
        const { metadata, metadataVersion } = machines.get(machineId)!;
        const cipher = encryption.getMachineEncryption(machineId)!;
        const current = (await cipher.decryptMetadata(metadataVersion, metadata))!;
        local.relay.faults.set({ kind: 'conflict', at: 'machine-update-metadata', times: 1 });
        // The version is the one just read, so the conflict comes from the fault and not from an
        // outdated number.
        await machineUpdateMetadata(machineId, { ...current, displayName: 'Desk' }, metadataVersion);
        // The record is looked up again, because `metadata` above still holds the text from before
        // the change.
        expect(await cipher.decryptRaw(machines.get(machineId)!.metadata)).toMatchObject({ displayName: 'Desk' });
    });
});

describe('sessions', () => {
    it('start, stop, resume and go', async () => {
        const spawned = await machineSpawnNewSession({ machineId, agent: 'claude', directory: `${home}/app` });
        expect(spawned).toEqual({ type: 'success', sessionId: expect.any(String) });
        // Only narrows the type for the compiler; another result has already failed the check
        // above.
        if (spawned.type !== 'success') return;
        const { sessionId } = spawned;
        // The start can be answered before the agent is there, and the calls below need a running
        // one.
        await ensureSessionReady(sessionId);
        await sessionAbort(sessionId);
        expect(await sessionKill(sessionId)).toMatchObject({ success: true });
        // The answer to the kill can come before the relay lists the session as inactive, and
        // resuming should begin from a stopped session.
        await vi.waitFor(async () => {
            await refreshSessions();
            expect(sessionOf(sessionId)?.active).toBe(false);
        });
        expect(await machineResumeSession({ machineId, sessionId })).toMatchObject({ type: 'success' });
        expect(await machineStopSession(machineId, sessionId)).toMatchObject({ success: true });
        expect(await sessionArchive(sessionId)).toEqual({ success: true });
        expect(await sessionDelete(sessionId)).toEqual({ success: true });
    });

    it('a missing folder is asked about', async () => {
        const directory = `${home}/not/there`;
        // The result is a question that repeats the folder, not an error, so the app can ask its
        // user and try again.
        expect(await machineSpawnNewSession({ machineId, agent: 'codex', directory })).toEqual({
            type: 'requestToApproveDirectoryCreation',
            directory,
        });
    });

    it('go on from an earlier conversation', async () => {
        const id = await newSession();
        // The agent's own conversation id comes from the decrypted metadata that `newSession` has
        // just loaded. It differs from the session id at the relay.
        const { claudeSessionId } = storage.getState().sessions[id]!.metadata!;
        const place = { machineId, directory: `${home}/app`, claudeSessionId: claudeSessionId! };
        expect(await claudeListRewindPoints(place)).toMatchObject({ type: 'success' });
        const fork = await forkAndSpawn({ kind: 'claude', sessionId: id, ...place }, { isSideChat: true });
        expect(fork).toMatchObject({ type: 'success' });
        // A failed fork makes this `false`, which the next check refuses as well.
        const started = fork.type === 'success' && storage.getState().sessions[fork.sessionId];
        expect(started).toMatchObject({ metadata: { parentSessionId: id, isSideChat: true } });
    });
});

it.each([
    ['notOk', 'Switched off'],
    ['wrongKey', 'could not be read'],
    ['null', 'could not be read'],
] as const)('an answer of the kind "%s" is a failure in words', async (answer, words) => {
    // Only "notOk" brings its text to the user. The other two answers cannot be used, so the app
    // puts its own words in place.
    local.relay.faults.set({ kind: 'callAnswer', at: 'bash', answer, text: 'Switched off' });
    // The call resolves even then. The exit code -1 and the message in `stderr` let callers treat
    // it like a failed command.
    expect(await machineBash(machineId, 'ls', home)).toMatchObject({
        success: false,
        exitCode: -1,
        stderr: expect.stringContaining(words),
    });
});
