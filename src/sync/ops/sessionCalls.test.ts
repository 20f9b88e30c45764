/*
 * Checks the calls to a session's computer and to the server through two spies on `apiSocket`, one
 * for RPCs and one for HTTP requests, so nothing leaves the test. A sample session is held before
 * each test, and a test that needs other metadata holds its own before it calls. The first group
 * compares what is sent and gives answers that nobody reads. The second feeds in answers, failures
 * and refusals and compares what the caller gets, and the last does both for archive and delete.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { apiSocket } from '../relay/socket/apiSocket';
import { sampleKezMetadata, sampleMetadata, sampleSession } from '../storage/testing/sampleRecords';
import {
    sessionAbort,
    sessionAllow,
    sessionAnswerQuestion,
    sessionCancelCommunication,
    sessionDeny,
    sessionGoalAction,
    sessionKill,
    sessionSetAvatar,
    sessionSwitch,
} from './sessionCalls';
import {
    sessionBash,
    sessionGetDirectoryTree,
    sessionListDirectory,
    sessionReadFile,
    sessionRipgrep,
    sessionWriteFile,
} from './sessionFiles';
import { machineDelete, sessionArchive, sessionDelete } from './sessionRemoval';
import { holdSessions } from './testing/playedRelay';

/**
 * The spies sit on the same object that the calls import, so no module has to be mocked.
 */
const rpc = vi.spyOn(apiSocket, 'sessionRPC');
const request = vi.spyOn(apiSocket, 'request');

beforeEach(() => holdSessions(sampleSession()));
// Drops the recorded calls as well as the prepared answers. Without it `mock.calls[0]` could
// belong to an earlier test, and `not.toHaveBeenCalled` would fail.
afterEach(() => {
    rpc.mockReset();
    request.mockReset();
});

describe('what each call says', () => {
    it.each([
        [
            () => sessionAbort('s1'),
            'abort',
            { reason: expect.stringMatching(/^The user doesn't want .* how to proceed\.$/) },
        ],
        [() => sessionAllow('s1', 'r'), 'permission', { id: 'r', approved: true }],
        [
            () => sessionAllow('s1', 'r', 'acceptEdits', ['Bash(ls)'], 'approved', { answers: {} }),
            'permission',
            {
                id: 'r',
                approved: true,
                mode: 'acceptEdits',
                allowTools: ['Bash(ls)'],
                decision: 'approved',
                updatedInput: { answers: {} },
            },
        ],
        [
            () => sessionDeny('s1', 'r', undefined, undefined, 'abort'),
            'permission',
            { id: 'r', approved: false, decision: 'abort' },
        ],
        [
            () => sessionAnswerQuestion('s1', 'q', { db: { options: ['A'] } }),
            'communication',
            { id: 'q', kind: 'form', status: 'answered', answers: { db: { options: ['A'] } } },
        ],
        [
            () => sessionCancelCommunication('s1', 'q', 'other'),
            'communication',
            { id: 'q', kind: 'other', status: 'cancelled' },
        ],
        [() => sessionGoalAction('s1', 'clear'), 'goal-action', { action: 'clear' }],
        [() => sessionGoalAction('s1', 'edit', 'Green'), 'goal-action', { action: 'edit', objective: 'Green' }],
    ])('%#: an answer that nobody uses may be unreadable', async (call, method, parameters) => {
        // These functions drop what the RPC resolves to, so null must not make them throw.
        rpc.mockResolvedValue(null);
        await call();
        const [id, sentMethod, sent] = rpc.mock.calls[0] ?? [];
        // The trip through JSON leaves out keys that are undefined: `sessionAllow('s1', 'r')`
        // builds six keys, of which `id` and `approved` remain. The fourth argument, the options,
        // is not compared here.
        expect([id, sentMethod, JSON.parse(JSON.stringify(sent))]).toEqual(['s1', method, parameters]);
    });

    it('a Kez session is stopped without a reason, and none without a line for longer than a person waits', async () => {
        const files = { browse: false, read: false, search: false, write: false };
        // Abort has to be offered, or `sessionAbort` would throw before it sends anything.
        holdSessions(
            sampleSession({
                metadata: sampleKezMetadata({ capabilities: { abort: true, files, rpcMethods: ['abort'] } as never }),
            }),
        );
        rpc.mockResolvedValue(null);
        await sessionAbort('s1');
        // The limit is written as a number and not taken from the constant, so that a changed
        // constant shows up here.
        expect(rpc).toHaveBeenCalledWith('s1', 'abort', {}, { lineMs: 7_000 });
    });

    it('a goal is not changed by what was pressed without a line: it may be another one by then', async () => {
        rpc.mockResolvedValue(null);
        await sessionGoalAction('s1', 'clear');
        // Index 3 holds the options, behind the session's id, the method and the parameters.
        expect(rpc.mock.calls[0]?.[3]).toEqual({ lineMs: 7_000 });
    });
});

describe('answers that are used', () => {
    // Functions, so that a call is made only once the spy has its answer, and can be repeated. The
    // keys also pick the expected failure shape below.
    const calls = {
        kill: () => sessionKill('s1'),
        bash: () => sessionBash('s1', { command: 'ls', cwd: '/', timeout: 5 }),
        read: () => sessionReadFile('s1', 'a'),
        write: () => sessionWriteFile('s1', 'a', 'aGk='),
        search: () => sessionRipgrep('s1', ['--files']),
        tree: () => sessionGetDirectoryTree('s1', 'a', 2),
        list: () => sessionListDirectory('s1', 'a'),
    };

    it.each(Object.entries(calls))('%s hands the answer on, and a failure in its shape', async (name, call) => {
        // `any` is a field that no result type declares. It must come through, since the answer is
        // handed on whole.
        rpc.mockResolvedValueOnce({ success: true, any: 1 });
        expect(await call()).toEqual({ success: true, any: 1 });
        // Two ways to fail: the RPC rejects, and its message is kept, or it resolves to null,
        // which counts as unreadable. Each prepared answer serves one call.
        for (const failure of [new Error('Away'), null]) {
            if (failure) rpc.mockRejectedValueOnce(failure);
            else rpc.mockResolvedValueOnce(null);
            const text = failure ? 'Away' : expect.stringContaining('could not be read');
            // Only these two have a shape of their own. The file calls share the one behind `??`,
            // where -1 is `NOT_REACHED`.
            const shapes: Record<string, object> = {
                kill: { success: false, message: text },
                bash: { success: false, stdout: '', stderr: text, exitCode: -1, error: text },
            };
            expect(await call()).toEqual(shapes[name] ?? { success: false, exitCode: -1, error: text });
        }
    });

    // `sessionAbort` throws where the others return a result, so its row turns the error into an
    // object with the same `error` field.
    it.each([
        ['abort', () => sessionAbort('s1').catch((error: Error) => ({ error: error.message }))],
        ['bash', calls.bash],
        ['read', calls.read],
        ['write', calls.write],
        ['search', calls.search],
        ['tree', calls.tree],
        ['list', calls.list],
    ])('%s is refused without asking a Kez session that does not offer it', async (_name, call) => {
        holdSessions(sampleSession({ metadata: sampleKezMetadata() }));
        expect(await call()).toMatchObject({ error: expect.stringMatching(/not (available|advertised)/) });
        // The refusal comes from the session's metadata alone, before the RPC.
        expect(rpc).not.toHaveBeenCalled();
    });

    it('the others fail when the answer says or is nothing', async () => {
        // Holds for both calls below: one rejects null as unreadable, the other finds no `success`
        // in it and uses its own words.
        rpc.mockResolvedValue(null);
        await expect(sessionSwitch('s1', 'remote')).rejects.toThrow('could not be read');
        await expect(sessionSetAvatar('s1', {})).rejects.toThrow('The picture could not be set.');
        rpc.mockResolvedValue({ success: false, error: 'Too large' });
        await expect(sessionSetAvatar('s1', {})).rejects.toThrow('Too large');
        rpc.mockResolvedValue({ success: true });
        await sessionSetAvatar('s1', {});
    });
});

describe('archive and delete', () => {
    // The columns are name, call, expected request line (null where it is not compared), body,
    // status and result. An empty body with status 200 is a success for archive and machine, but
    // `<html>` with 200 is a failure for delete. An error's text is shown if there is one, as with
    // "Busy".
    it.each([
        ['archive', () => sessionArchive('s1'), 'POST /v1/sessions/s1/archive', '', 200, { success: true }],
        ['archive', () => sessionArchive('s1'), null, '', 503, { success: false, message: 'Server error: 503' }],
        ['delete', () => sessionDelete('s1'), 'DELETE /v1/sessions/s1', '{}', 200, { success: true }],
        ['delete', () => sessionDelete('s1'), null, '<html>', 200, { success: false, message: expect.any(String) }],
        ['delete', () => sessionDelete('s1'), null, 'Busy', 409, { success: false, message: 'Busy' }],
        ['delete', () => sessionDelete('s1'), null, '', 500, { success: false, message: 'Failed to delete session' }],
        ['machine', () => machineDelete('m1'), 'DELETE /v1/machines/m1', '', 200, { success: true }],
        ['machine', () => machineDelete('m1'), null, '', 500, { success: false, message: 'Failed to delete machine' }],
    ])('%s', async (_name, call, line, body, status, result) => {
        // A `Response` body can be read only once, so this one serves a single call. The second
        // call gets the rejection below.
        request.mockResolvedValue(new Response(body, { status }));
        expect(await call()).toEqual(result);
        const [path, init] = request.mock.calls[0] ?? [];
        if (line) expect(`${init?.method} ${path}`).toBe(line);
        // The browser's own wording must not reach the person.
        request.mockRejectedValue(new TypeError('Failed to fetch'));
        expect(await call()).toEqual({ success: false, message: expect.stringMatching(/^Can't connect/) });
    });

    it('are not for bots', async () => {
        const bot = { id: 'b', name: 'Bo', username: 'bo', workspaceId: 'w', orderKey: 'a' };
        holdSessions(sampleSession({ metadata: sampleMetadata({ bot }) }));
        expect((await sessionArchive('s1')).message).toBe('Connect to the bot’s machine to archive it.');
        expect((await sessionDelete('s1')).message).toMatch(/^A bot keeps one/);
        // Both refusals are decided here, without asking the server.
        expect(request).not.toHaveBeenCalled();
    });
});
